/**
 * The back end's live transcriber for dictation. It listens with the stand-in ear, so its result is what the audio
 * that reached it says; and a test can have it be late, close or fall silent at any moment of a dictation.
 */
import { randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import { recordOf, type StoredRecord } from '../../../main/base/values/stored-values.ts';
import { SAMPLE_RATE } from '../../../main/dictation/history/wav.ts';
import { createEar, type HeardWord, hearAll, sentenceOf } from '../../speech/ear.ts';
import { fromPcm16 } from '../../speech/pcm.ts';
import { Refusal, type Router } from '../server/router.ts';
import type { WhoAsks } from '../sign-in/people.ts';

export interface RelayTrouble {
  /** Instead of saying that it is ready, after the first frame, or instead of giving the result. */
  at: 'start' | 'audio' | 'commit';
  does:
    | 'silence'
    | 'cut'
    | { close: number; reason?: string }
    | { waitsFor: Promise<unknown> }
    /** Answers with no more than so many words, and says itself that there were more. */
    | { hearsWords: number }
    | { says: object };
}

export interface RelaySession {
  start: StoredRecord;
  audioBytes: number;
  /** The last thing that the application said. */
  state: 'started' | 'committed' | 'cancelled';
  isClosed?: true;
}

export interface DictationRelayService {
  /** Oldest first. */
  sessions: RelaySession[];
  /** Troubles the next session that none is planned for yet. */
  trouble: (trouble: RelayTrouble) => void;
}

const FILLER = /^(?:um+|uh+|erm?)[,.]?$/i;

export function serveDictationRelay(router: Router, whoAsks: WhoAsks): DictationRelayService {
  const sessions: RelaySession[] = [];
  const planned: RelayTrouble[] = [];

  router.socket('/agents/live-transcribe', (request) => {
    if (!whoAsks(request)) throw new Refusal(401, 'unauthorized');
    return (socket) => {
      socket.once('message', (start) => {
        const session: RelaySession = {
          start: recordOf(JSON.parse(String(start))),
          audioBytes: 0,
          state: 'started',
        };
        sessions.push(session);
        transcribe(socket, session, planned.shift());
      });
    };
  });

  return { sessions, trouble: (trouble) => void planned.push(trouble) };
}

function transcribe(socket: WebSocket, session: RelaySession, trouble: RelayTrouble | undefined): void {
  const ear = createEar(SAMPLE_RATE);
  const say = (message: object) => socket.send(JSON.stringify(message));
  let isSilent = false;

  function reach(moment: RelayTrouble['at'], answer?: object): void {
    const does = trouble?.at === moment ? trouble.does : undefined;
    const goOn = () => answer && !isSilent && say(answer);
    if (!does) goOn();
    else if (does === 'silence') isSilent = true;
    else if (does === 'cut') socket.terminate();
    else if ('close' in does) socket.close(does.close, does.reason);
    else if ('says' in does) say(does.says);
    else if ('hearsWords' in does)
      say({ ...answer, ...firstWords(answer, does.hearsWords), incomplete: true });
    else void does.waitsFor.then(goOn);
  }

  socket.on('message', (frame: Buffer, isBinary) => {
    if (isBinary) {
      if (session.audioBytes === 0) reach('audio');
      session.audioBytes += frame.length;
      ear.hear(fromPcm16(frame));
      return;
    }
    const { type } = recordOf(JSON.parse(String(frame)));
    if (type === 'cancel') session.state = 'cancelled';
    if (type !== 'commit') return;
    session.state = 'committed';
    reach('commit', { type: 'result', ...resultOf(() => ear.finish(), session.start.cleanup) });
  });
  socket.on('close', () => {
    session.isClosed = true;
  });
  reach('start', { type: 'ready', connectionId: randomUUID() });
}

function firstWords(answer: unknown, count: number) {
  const first = (text: unknown) => String(text).split(' ').slice(0, count).join(' ');
  const { raw, text } = recordOf(answer);
  return { raw: first(raw), text: first(text) };
}

/** The same for a whole recording. */
export function hearRecording(pcm: Uint8Array, cleanup: unknown) {
  return resultOf(() => hearAll(fromPcm16(pcm), SAMPLE_RATE), cleanup);
}

/** Cleaning up is, here, leaving out the hesitations. */
function resultOf(hear: () => HeardWord[], cleanup: unknown = 'light') {
  const begun = performance.now();
  const words = hear();
  const kept = cleanup === 'none' ? words : words.filter(({ text }) => !FILLER.test(text));
  const timings = { commitToFinalMs: performance.now() - begun, cleanupMs: 0 };
  return { raw: sentenceOf(words), text: sentenceOf(kept), incomplete: false, cleanup, timings };
}
