/**
 * How much of a recording somebody has really heard: the stretches that were played through, each counted once however
 * often it was played.
 */

/** Longer than this between two looks, and the computer slept or the page was held back. */
const LONGEST_STEP_MS = 2000;
/** The element tells its position a little unevenly. */
const SLACK_MS = 250;

export interface PlayedMoment {
  /** In the recording. */
  at: number;
  /** On a clock that only goes forward. */
  clock: number;
  playing: boolean;
  speed: number;
  duration: number;
}

type Stretch = [start: number, end: number];

export function createListenedAudio() {
  let last: Pick<PlayedMoment, 'at' | 'clock'> | undefined;
  let heard: Stretch[] = [];

  /** All that was heard until now, or 0 where this moment doesn't join the one before it. */
  function sample({ at, clock, playing, speed, duration }: PlayedMoment): number {
    const before = last;
    last = playing ? { at, clock } : undefined;
    if (!before || !playing || !Number.isFinite(duration) || duration <= 0) return 0;
    const elapsed = clock - before.clock;
    const advanced = at - before.at;
    if (elapsed <= 0 || elapsed > LONGEST_STEP_MS) return 0;
    if (advanced <= 0 || advanced > elapsed * speed + SLACK_MS) return 0;
    heard = merged([...heard, [Math.max(0, before.at), Math.min(at, duration)]]);
    return heard.reduce((total, [start, end]) => total + end - start, 0);
  }

  /** What comes next was not reached by listening. */
  function discontinuity() {
    last = undefined;
  }

  return { sample, discontinuity };
}

function merged(stretches: Stretch[]): Stretch[] {
  const joined: Stretch[] = [];
  for (const [start, end] of stretches.sort(([one], [other]) => one - other)) {
    const before = joined.at(-1);
    if (before && start <= before[1]) before[1] = Math.max(before[1], end);
    else joined.push([start, end]);
  }
  return joined;
}
