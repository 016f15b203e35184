/** Which line is heard, and where in the view it is read best. */
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';

/** Parts of the view's height: a line that begins between the first two stays; any other comes to the third. */
const SETTLED_FROM = 0.25;
const SETTLED_TO = 0.55;
export const READING_LINE = 0.38;

interface Spoken {
  offset: number;
  index: number;
}

/** The lines of one recording in the order in which they are heard, to be looked up several times a second. */
export function createTimeline(turns: readonly TranscriptTurn[], audioId: string | undefined) {
  const spoken: Spoken[] = [];
  let isInOrder = true;
  for (const [index, { audioId: id, offsetMs: offset }] of turns.entries()) {
    if (offset === undefined || audioId === undefined || id !== audioId) continue;
    if (offset < (spoken.at(-1)?.offset ?? 0)) isInOrder = false;
    spoken.push({ offset, index });
  }
  /** The recording is read as far as this. */
  const lastOffset = spoken.at(-1)?.offset;
  if (!isInOrder) spoken.sort((one, other) => one.offset - other.offset || one.index - other.index);

  /** The place of the line that is heard, or -1. Of two that begin together it is the later one. */
  function currentTurn(ms: number): number {
    let low = 0;
    let high = spoken.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((spoken[middle]?.offset ?? 0) <= ms) low = middle + 1;
      else high = middle;
    }
    return spoken[low - 1]?.index ?? -1;
  }

  return { currentTurn, lastOffset };
}

/** How far a view must scroll for a line that begins so far below its top. */
export function followDelta(top: number, height: number): number {
  const isSettled = top >= SETTLED_FROM * height && top <= SETTLED_TO * height;
  return isSettled ? 0 : top - READING_LINE * height;
}
