/** A socket whose other end is the test itself, for what no real service would do at the very millisecond. */
import { EventEmitter } from 'node:events';
import type { ScribeSession } from '../../account/back-end/product-ai.ts';
import { SPEECH_SERVICE } from '../../account/build-settings.ts';
import type { ScribeWord } from './server-messages.ts';

export function sessionWith(query = 'diarize=true'): ScribeSession {
  const url = `wss://${SPEECH_SERVICE.host}/realtime?${query}`;
  return { connectionId: 'c1', url, token: 'secret', keytermLibrary: [], spellings: {} };
}

/** Half a second for each word. One written as "b:word" hands the turn to the speaker "b". */
export function spoken(text: string, from = 0): ScribeWord[] {
  let speaker = 'a';
  return text.split(' ').flatMap((written, index): ScribeWord[] => {
    // The prefix is one word character and a colon: "b:Lopez" gives "b" and "Lopez", while "Yes."
    // gives no speaker and leaves the current one. "5:30" would be read as speaker "5" saying
    // "30".
    const [, next, word = ''] = /^(?:(\w):)?(.*)$/.exec(written) ?? [];
    speaker = next ?? speaker;
    const start = from + index / 2;
    const timed: ScribeWord = { text: word, type: 'word', start, end: start + 0.5, speaker };
    // Spacing carries neither times nor speaker, so code under test can't count on finding them on
    // each entry.
    return index === 0 ? [timed] : [{ text: ' ', type: 'spacing' }, timed];
  });
}

export function onTheWire(text: string, from = 0) {
  // The wire calls the speaker speaker_id. For spacing it is undefined, and JSON.stringify then
  // leaves the key out.
  const words = spoken(text, from).map(({ speaker, ...word }) => ({ ...word, speaker_id: speaker }));
  return { text: words.map((word) => word.text).join(''), words };
}

export type ScriptedSocket = ReturnType<typeof scriptedSocket>;

export function scriptedSocket(url: string) {
  const events = new EventEmitter();
  const sent: { audio_base_64: string; commit: boolean; previous_text?: string }[] = [];
  let segments = 0;
  const say = (message_type: string, fields: object = {}) =>
    void events.emit('message', JSON.stringify({ message_type, ...fields }), false);

  const socket = Object.assign(events, {
    url,
    sent,
    readyState: 1,
    bufferedAmount: 0,
    send: (data: string) => void sent.push(JSON.parse(data)),
    close(code: number) {
      if (socket.readyState === 3) return;
      // Set before the event goes out, so a listener that calls close again returns early and no
      // second close is emitted.
      socket.readyState = 3;
      events.emit('close', code);
    },
    say,
    start: () => say('session_started'),
    partial: (text: string, from = 0) => say('partial_transcript', onTheWire(text, from)),
    commit(text: string, from = 0) {
      // Commit and diarized transcript share one number, which links them. The next commit gets a
      // new one, so the same words said twice aren't taken for a repeat.
      const segment = { ...onTheWire(text, from), segment_index: segments++ };
      say('committed_transcript', segment);
      say('diarized_transcript', segment);
    },
    fail(error: string) {
      // Events are emitted synchronously, so listeners have handled the error before they hear of
      // the close.
      say(error);
      socket.close(1008);
    },
  });
  return socket;
}
