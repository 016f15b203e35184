/**
 * A computer on which several people take turns: the real services that keep something in the user-data folder, over its
 * real files. One process at a time runs there, and the next finds what it left.
 */
import { randomUUID } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setImmediate as settled } from 'node:timers/promises';
import type { Services } from '../../../standins/services/services.ts';
import { hearAll, sentenceOf } from '../../../standins/speech/ear.ts';
import { fromPcm16 } from '../../../standins/speech/pcm.ts';
import type { SessionOwner } from '../../account/sign-in/auth-state.ts';
import { createDatabaseKey } from '../../account/stores/encrypted-database.ts';
import { createLocalData } from '../../account/stores/local-data.ts';
import { createOutbox } from '../../account/stores/outbox.ts';
import type { HandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { createComputer } from '../../dictation/fixtures/computer.fixture.ts';
import { SAMPLE_RATE } from '../../dictation/history/wav.ts';
import type { OpenRelay } from '../../dictation/relay/dictation-relay.ts';
import { createFileCache } from '../../files/cache/file-cache.ts';
import { joinLive } from '../../live/live.fixture.ts';
import { type ScriptedSocket, scriptedSocket, sessionWith } from '../../live/scribe/socket.fixture.ts';
import { createLiveLog } from '../../meetings/meeting-logs.ts';
import { keepLogFile, type LogTarget } from '../../shell/logs/log-file.ts';
import { createWindowDrafts } from '../../shell/windows/window-drafts.ts';

export const MOST_CACHED_BYTES = 500_000;
export const MOST_LOGGED_BYTES = 100_000;
const FILE_BYTES = 40_000;

export interface Home {
  folder: string;
  clock: HandClock;
  services: Services;
  signIn: SessionOwner;
  isOnline: boolean;
}

export type RunningProcess = ReturnType<typeof startProcess>;

export function startProcess(home: Home) {
  let isRunning = true;
  const clock = {
    ...home.clock,
    schedule: (callback: () => void, ms: number) => home.clock.schedule(() => isRunning && callback(), ms),
  };
  const { now } = clock;
  const inUserData = (...path: string[]) => join(home.folder, ...path);
  const person = () => home.signIn.userId ?? '';

  const log: LogTarget = { log() {}, info() {}, warn() {}, error() {} };
  keepLogFile(inUserData('logs', 'main.log'), log, { limit: MOST_LOGGED_BYTES, now });

  const key = createDatabaseKey({
    filePath: inUserData('data-key.bin'),
    cipher: {
      isEncryptionAvailable: () => true,
      encryptString: (text) => Buffer.from(text).reverse(),
      decryptString: (sealed) => Buffer.from(sealed).reverse().toString(),
    },
    platform: 'darwin',
  });
  const localData = createLocalData({
    dir: inUserData('data'),
    sessionId: async () => home.signIn.sessionId,
    key,
  });
  const outbox = createOutbox({
    dir: inUserData('outbox'),
    environment: 'dev',
    owner: async () => home.signIn,
    localData: localData.open,
    key,
  });
  const files = createFileCache({
    root: inUserData('file-cache'),
    accountId: async () => person(),
    download: (id, destination) => writeFile(destination, id.padEnd(FILE_BYTES)),
    maxBytes: MOST_CACHED_BYTES,
    now,
  });

  const sockets: ScriptedSocket[] = [];
  const never = () => new Promise<never>(() => undefined);
  const live = joinLive({
    folder: inUserData('live'),
    clock,
    api: () => ({
      createLiveSession: never,
      writeLiveSession: never,
      deleteSessions: never,
      putYourNotes: never,
    }),
    mint: async () => sessionWith(),
    connect(url) {
      const socket = scriptedSocket(url);
      sockets.push(socket);
      return socket;
    },
    meetings: {
      account: async () => person(),
      log: createLiveLog(inUserData('live-text.log'), log.info, now),
    },
  });

  const speaking = createComputer(
    { services: home.services, folder: inUserData('dictation'), clock, key: key() },
    { relays: relaysOf(home), boundRings: async () => [] },
  );

  return {
    log,
    localData,
    outbox,
    files,
    live,
    speaking,
    socket: () => sockets.at(-1),
    drafts: createWindowDrafts({
      openStore: localData.open,
      windows: { keyOf: () => 'main', keys: () => ['main'] },
    }),

    /** What the application does when somebody has signed in. */
    async begin(): Promise<void> {
      Object.assign(speaking.signIn, {
        owner: home.signIn.userId,
        generation: speaking.signIn.generation + 1,
      });
      speaking.helper.start();
      await speaking.dictation.sync();
      await speaking.accountSync.pull();
      live.session.resume();
    },

    async signOut(): Promise<void> {
      // The question before a sign-out has the account's store take over what was written before its owner was known.
      await outbox.unattributed();
      live.meetings.reset();
      live.session.reset();
      localData.erase();
      await files.clear();
    },

    async quit(): Promise<void> {
      speaking.dictation.dispose();
      live.lines.close();
      const mirror = await localData.open();
      mirror.close();
      outbox.close();
      await settled();
      isRunning = false;
    },
  };
}

/** They hear what the microphone sends, or what lay on the disk since. */
function relaysOf(home: Home): OpenRelay {
  return (_start, { onResult, onFailed }) => {
    const heard: Uint8Array[] = [];
    function answer(): void {
      const text = sentenceOf(hearAll(fromPcm16(Buffer.concat(heard)), SAMPLE_RATE));
      if (home.isOnline) onResult({ raw: text, text, incomplete: false, timings: {} });
      else onFailed('offline', 'no line');
    }
    return {
      open() {},
      send: (pcm) => void heard.push(pcm),
      commit: answer,
      replay(pcm) {
        heard.push(pcm);
        answer();
      },
      cancel() {},
    };
  };
}

export const newSignIn = (userId: string): SessionOwner => ({ sessionId: randomUUID(), userId });
