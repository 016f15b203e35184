/**
 * One session of the realtime speech service. It listens with the stand-in ear and counts time in audio, so it does the
 * same however fast that arrives: a partial whenever a word is added, a commit after a silence or when asked.
 */
import { createEar, type HeardWord, sentenceOf } from '../../speech/ear.ts';
import { fromPcm16 } from '../../speech/pcm.ts';

export const SAMPLE_RATE = 16_000;
export const SILENCE_SECONDS = 1.5;
/** A service that says nothing at all is taken for gone. */
const PARTIAL_EVERY_SECONDS = 1;
const FRAGMENT_SECONDS = 0.15;

export type Message = { message_type: string } & Record<string, unknown>;

export interface Listener {
  say: (message: Message) => void;
  /** What follows a committed transcript. */
  sayCompanions: (messages: Message[]) => void;
}

export function createScribeSession(query: URLSearchParams, { say, sayCompanions }: Listener) {
  const ear = createEar(SAMPLE_RATE);
  let seconds = 0;
  let context = '';
  let taken = 0;
  let segments = 0;
  let lastPartial = { at: 0, words: 0 };

  /** Audio that is sent again begins a moment before the end of the last word, which the context names. */
  function isFragment({ text, end }: HeardWord): boolean {
    return context !== '' && end < FRAGMENT_SECONDS && context.endsWith(text.replaceAll('\ufffd', ''));
  }

  function commit(words: HeardWord[]): void {
    const text = sentenceOf(words);
    const numbered = { text, segment_index: segments++ };
    say({ message_type: 'committed_transcript', ...numbered });
    const companions: Message[] = [];
    if (query.get('include_timestamps') === 'true') {
      const timed = wordsOf(words).map(({ speaker_id, ...word }) => word);
      companions.push({
        message_type: 'committed_transcript_with_timestamps',
        text,
        words: timed,
        language_code: 'en',
      });
    }
    if (query.get('diarize') === 'true') {
      companions.push({ message_type: 'diarized_transcript', ...numbered, words: wordsOf(words) });
    }
    sayCompanions(companions);
  }

  return {
    hear(pcm: Uint8Array, { commits, previousText }: { commits: boolean; previousText?: string }): void {
      const samples = fromPcm16(pcm);
      ear.hear(samples);
      seconds += samples.length / SAMPLE_RATE;
      context = previousText ?? context;

      const all = commits ? ear.finish() : ear.words();
      const words = all.slice(taken).filter((word) => !isFragment(word));
      if (commits || seconds - (words.at(-1)?.end ?? seconds) >= SILENCE_SECONDS) {
        taken = all.length;
        lastPartial = { at: seconds, words: 0 };
        commit(words);
      } else if (words.length !== lastPartial.words || seconds - lastPartial.at >= PARTIAL_EVERY_SECONDS) {
        lastPartial = { at: seconds, words: words.length };
        say({ message_type: 'partial_transcript', text: sentenceOf(words), words: wordsOf(words) });
      }
    },
  };
}

function wordsOf(words: HeardWord[]): Record<string, unknown>[] {
  return words.flatMap(({ text, start, end, speaker }, index) => {
    const word = { text, type: 'word', start, end, speaker_id: `speaker_${speaker}` };
    return index === 0 ? [word] : [{ text: ' ', type: 'spacing' }, word];
  });
}
