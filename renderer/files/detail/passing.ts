/**
 * Whoever holds an arrow key runs through a list of files and means the one at which they stop. The others would all be
 * fetched whole, however large, before it.
 */
const STAY_MS = 250;
let lastShown = -Infinity;

/** How long a file that is shown now has to stay before it is fetched. One that nobody ran to is fetched at once. */
export function stayBeforeFetch(now = performance.now()): number {
  const isPassing = now - lastShown < STAY_MS;
  lastShown = now;
  return isPassing ? STAY_MS : 0;
}
