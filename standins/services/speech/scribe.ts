/** The realtime speech service: a socket for each session that the back end minted, and the means to trouble it. */
import { randomBytes, randomUUID } from 'node:crypto';
import type { WebSocket } from 'ws';
import { SPEECH_SERVICE } from '../../../main/account/build-settings.ts';
import { recordOf, type StoredRecord, textOf } from '../../../main/base/values/stored-values.ts';
import type { ScribeError } from '../../../main/live/scribe/outcomes.ts';
import { createRouter, type Router } from '../server/router.ts';
import { createScribeSession, type Message, SAMPLE_RATE, SILENCE_SECONDS } from './scribe-session.ts';

export const SCRIBE_ORIGIN = `https://${SPEECH_SERVICE.host}`;
const PATH = '/v1/speech-to-text/realtime';

/** Each opens one socket. */
const tokens = new Set<string>();

/**
 * The address comes without the token: whoever connects has to add it as the query parameter
 * "token", where serve looks for it. The other two parameters switch on both kinds of companion
 * message.
 */
export function mintScribeSession(keytermLibrary: string[]) {
  const token = randomBytes(24).toString('base64url');
  tokens.add(token);
  const url = `wss://${SPEECH_SERVICE.host}${PATH}?include_timestamps=true&diarize=true`;
  return { connectionId: randomUUID(), url, token, keytermLibrary, spellings: {} };
}

export interface ScribeLine {
  /** Any frame at all. */
  say: (frame: string) => void;
  /** Names the error and closes, as the service does. */
  fail: (error: ScribeError) => void;
  close: (code: number) => void;
  /** Breaks the connection without a word. */
  cut: () => void;
  /** Keeps companion messages back. They go out, the newest first, when the answer is called. */
  holdCompanions: () => () => void;
}

export interface ScribeService {
  router: Router;
  /** Every socket so far, oldest first. */
  connections: ScribeLine[];
}

export function createScribe(): ScribeService {
  const router = createRouter((status, detail) => Response.json({ detail }, { status }));
  const connections: ScribeLine[] = [];
  // The token isn't looked at until serve runs, so a socket that is turned away is listed among
  // the connections as well.
  router.socket(PATH, (request) => (socket) => {
    connections.push(serve(socket, new URL(request.url).searchParams));
  });
  return { router, connections };
}

function serve(socket: WebSocket, query: URLSearchParams): ScribeLine {
  // Undefined while companions go straight out; a list, even an empty one, while they are held
  // back.
  let held: Message[] | undefined;
  const say = (message: Message) => socket.send(JSON.stringify(message));
  const session = createScribeSession(query, {
    say,
    sayCompanions(messages) {
      if (held) held.push(...messages);
      else messages.forEach(say);
    },
  });

  // The error is sent before the close, so that the client can read the reason first. 1008 is the
  // WebSocket code for a policy violation.
  function fail(error: ScribeError): void {
    say({ message_type: error });
    socket.close(1008);
  }

  // An error event that nobody listens to is thrown by Node, and would end the whole process when
  // a connection breaks.
  socket.on('error', () => undefined);
  // Deleting both checks the token and spends it: delete is true only if the token was there, so a
  // second socket with the same one gets auth_error.
  if (tokens.delete(query.get('token') ?? '')) {
    const config = {
      sample_rate: SAMPLE_RATE,
      audio_format: 'pcm_16000',
      vad_silence_threshold_secs: SILENCE_SECONDS,
    };
    say({ message_type: 'session_started', session_id: randomUUID(), config });
    // Attached only once the token is accepted, so frames on a refused socket reach no session.
    socket.on('message', (data) => {
      const { message_type, audio_base_64, sample_rate, commit, previous_text } = chunkOf(String(data));
      const isChunk = message_type === 'input_audio_chunk' && sample_rate === SAMPLE_RATE;
      // Frames that aren't JSON end here as well, since chunkOf makes an empty record of them. The
      // rate must be the number 16000; the text "16000" is refused.
      if (!isChunk || typeof audio_base_64 !== 'string') return fail('invalid_request');
      const pcm = Buffer.from(audio_base_64, 'base64');
      session.hear(pcm, { commits: commit === true, previousText: textOf(previous_text) });
    });
  } else fail('auth_error');

  return {
    // Sent as it is, not through JSON.stringify, so a test can also send a frame that is
    // malformed.
    say: (frame) => socket.send(frame),
    fail,
    close: (code) => socket.close(code),
    cut: () => socket.terminate(),
    // Committed and partial transcripts still go out at once. If one commit queues the timestamps
    // and then the diarized transcript, the release sends the diarized one first. Clearing the
    // list afterwards restores direct sending, and a second release sends nothing.
    holdCompanions() {
      held = [];
      return () => {
        held?.reverse().forEach(say);
        held = undefined;
      };
    },
  };
}

function chunkOf(frame: string): StoredRecord {
  try {
    return recordOf(JSON.parse(frame));
  } catch {
    return {};
  }
}
