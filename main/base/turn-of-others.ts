/**
 * The core has one event loop, and a dictation must not wait behind ten thousand rows. Long work goes in pieces, with this
 * in between. Whatever waits here at the same time goes on one by one, each in a round of the loop of its own.
 */
import { setImmediate as nextRound } from 'node:timers/promises';

let last = Promise.resolve();

export function turnOfOthers(): Promise<void> {
  last = last.then(() => nextRound());
  return last;
}
