import { randomBytes, randomUUID } from 'node:crypto';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as turnOfOthers } from 'node:timers/promises';
import { ENVIRONMENTS } from '../main/account/build-settings.ts';
import { openEncrypted } from '../main/account/stores/encrypted-database.ts';
import { createHandClock, type HandClock } from '../main/base/fixtures/hand-clock.fixture.ts';
import { longestHold } from '../main/base/fixtures/longest-hold.fixture.ts';
import { noTraceHeaders, tracedConnect } from '../main/base/trace-headers.ts';
import { HOLD_OPEN_MS } from '../main/dictation/controller/capture.ts';
import { createComputer } from '../main/dictation/fixtures/computer.fixture.ts';
import { someEntry } from '../main/dictation/fixtures/entry.fixture.ts';
import { FRAME_BYTES, frameOf } from '../main/dictation/fixtures/helper.fixture.ts';
import { createHistory } from '../main/dictation/history/history.ts';
import { SAMPLE_RATE } from '../main/dictation/history/wav.ts';
import { relayUrl } from '../main/dictation/relay/dictation-relay.ts';
import { network } from '../standins/services/network.ts';
import { type Services, startServices } from '../standins/services/services.ts';
import { toPcm16 } from '../standins/speech/pcm.ts';
import { speak } from '../standins/speech/voice.ts';
import type { Benchmark } from './benchmark.ts';

const ROUNDS = 21;
const FRAMES_A_SECOND = 50;
const SENTENCE =
  'Please send the plans of the north quay to Jonas before the harbour master calls on Monday.';
const SENTENCE_BYTES = toPcm16(speak(SENTENCE, { sampleRate: SAMPLE_RATE })).length;

const middle = (values: number[]) =>
  values.toSorted((one, other) => one - other)[values.length >> 1] ?? Number.NaN;

async function until(holds: () => unknown): Promise<void> {
  while (!holds()) await turnOfOthers();
}

async function inFolder(work: (folder: string) => Promise<number>): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'dictation-bench-'));
  try {
    return await work(folder);
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}

type Dictating = ReturnType<typeof createComputer> & { services: Services; clock: HandClock };

function dictating(work: (at: Dictating) => Promise<number>): Promise<number> {
  return inFolder(async (folder) => {
    const clock = createHandClock();
    const services = await startServices({ now: clock.now });
    process.env.NORIVA_SERVICES = services.origin;
    const computer = createComputer({ services, folder, clock });
    try {
      computer.helper.start();
      await computer.dictation.sync();
      return await work({ ...computer, services, clock });
    } finally {
      computer.dictation.dispose();
      delete process.env.NORIVA_SERVICES;
      await services.stop();
    }
  });
}

/** Until the transcriber has heard all that was sent, as it has when somebody speaks at a person's pace. */
async function caughtUp({ services }: Dictating, id: string, bytes: number): Promise<void> {
  await until(() =>
    services.dictationRelay.sessions.some(
      (each) => each.start.dictationId === id && each.audioBytes >= bytes,
    ),
  );
}

async function releaseToPaste(at: Dictating): Promise<number> {
  const { helper, clock } = at;
  const pastes = helper.pasted.length;
  helper.key('holdDown');
  helper.say(SENTENCE);
  helper.flush();
  clock.pass(HOLD_OPEN_MS);
  await caughtUp(at, helper.dictationId(), SENTENCE_BYTES);
  const released = performance.now();
  helper.key('holdUp');
  await until(() => helper.pasted.length > pastes);
  return performance.now() - released;
}

/** What a bare socket waits for the same transcriber, from its commit to the result. */
async function commitToResult({ token }: Dictating): Promise<number> {
  const socket = tracedConnect(network.connect, noTraceHeaders)(
    relayUrl(ENVIRONMENTS.dev.apiUrl),
    await token('user_mika'),
  );
  await once(socket, 'open');
  socket.send(JSON.stringify({ type: 'start' }));
  await once(socket, 'message');
  const committed = performance.now();
  socket.send(JSON.stringify({ type: 'commit' }));
  await once(socket, 'message');
  const waited = performance.now() - committed;
  socket.close();
  return waited;
}

/** The tenth minute's usual second against the first minute's. What the transcriber does with a frame is left out. */
async function lateFramesToEarly(
  at: Dictating,
  afterEachSecond: (bytes: number) => unknown,
): Promise<number> {
  const { helper, clock } = at;
  const silence = new Uint8Array(FRAME_BYTES);
  const seconds: number[] = [];
  helper.key('holdDown');
  for (let second = 1; second < 600; second++) {
    const begun = performance.now();
    for (let frame = 0; frame < FRAMES_A_SECOND; frame++) {
      helper.events.emit(frameOf(helper.dictationId(), silence, frame / FRAMES_A_SECOND));
      clock.pass(1000 / FRAMES_A_SECOND);
    }
    seconds.push(performance.now() - begun);
    await afterEachSecond(second * FRAMES_A_SECOND * FRAME_BYTES);
  }
  return middle(seconds.slice(-60)) / middle(seconds.slice(0, 60));
}

export const benchmarks: Benchmark[] = [
  {
    name: 'milliseconds from the release of the key to the paste, beyond what a bare socket waits for the relay',
    limit: 10,
    run: () =>
      dictating(async (at) => {
        const added: number[] = [];
        for (let round = 0; round < ROUNDS; round++)
          added.push((await releaseToPaste(at)) - (await commitToResult(at)));
        return middle(added);
      }),
  },
  {
    name: 'a frame in the tenth minute, against one in the first',
    limit: 1.5,
    run: () =>
      dictating((at) => lateFramesToEarly(at, (bytes) => caughtUp(at, at.helper.dictationId(), bytes))),
  },
  {
    name: 'the same while the relay is never ready, and all audio is held',
    limit: 1.5,
    run: () =>
      dictating((at) => {
        at.services.dictationRelay.trouble({ at: 'start', does: 'silence' });
        return lateFramesToEarly(at, () => turnOfOthers());
      }),
  },
  {
    name: 'milliseconds for which a search in 50,000 dictations holds everything else up',
    limit: 50,
    run: () =>
      inFolder((folder) =>
        openEncrypted(join(folder, 'history.db'), randomBytes(32), async (database) => {
          const history = createHistory(database);
          const text = `${SENTENCE} ${SENTENCE}`;
          database.transaction(() => {
            for (let n = 0; n < 50_000; n++)
              history.save(someEntry(randomUUID(), { endedAt: n * 60_000, text, raw: text }));
          })();
          const searching = turnOfOthers().then(() => history.search('a word that nobody said', 20));
          return longestHold(searching).finally(history.close);
        }),
      ),
  },
];
