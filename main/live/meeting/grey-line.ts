/** The words that may still change: those that wait for their speakers, then those that are being spoken. */

/** A blank shorter than this, with no line to show for it, looks like a flicker. */
const BLINK_MS = 5000;
const UNKNOWN_CAUSE = 'a connection change';

export interface Hearing {
  /** The last partial, and what of it is steady enough to show. */
  text: string;
  steady: string;
}

export const NOT_HEARING: Hearing = { text: '', steady: '' };

export interface GreyLine {
  text: () => string;
  /** Also those that aren't steady enough to be shown. */
  hasWords: () => boolean;
  hear: (hearing: Hearing, cause?: string) => void;
  settle: (text: string) => void;
  clear: () => void;
  /** Told of every publication. Answers a line for the log when the grey text is back after a flicker. */
  blinks: (shown: { lines: number; paused: boolean; at: number }) => string | undefined;
}

export function createGreyLine(): GreyLine {
  let settling = '';
  let hearing = NOT_HEARING;
  let greyCause: string | undefined;
  let wasGrey = false;
  let linesShown = 0;
  let blank: { since: number; lines: number; cause: string } | undefined;

  const text = () => [settling, hearing.steady].filter(Boolean).join(' ');

  return {
    text,
    hasWords: () => settling !== '' || hearing.text !== '',
    hear(heard, cause) {
      hearing = heard;
      greyCause = cause;
    },
    settle(words) {
      settling = words;
      greyCause = 'settling';
    },
    clear() {
      settling = '';
      hearing = NOT_HEARING;
    },
    blinks({ lines, paused, at }) {
      const isGrey = text() !== '';
      const ended = isGrey ? blank : undefined;
      if (!isGrey && wasGrey && lines === linesShown && !paused) {
        blank = { since: at, lines, cause: greyCause ?? UNKNOWN_CAUSE };
      } else if (isGrey || blank?.lines !== lines) blank = undefined;
      wasGrey = isGrey;
      linesShown = lines;
      greyCause = undefined;
      if (ended?.lines !== lines || at - ended.since >= BLINK_MS) return undefined;
      return `[live] grey text blinked: blank for ${at - ended.since} ms, emptied by: ${ended.cause}`;
    },
  };
}
