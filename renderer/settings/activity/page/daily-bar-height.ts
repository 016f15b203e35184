const TALLEST = 48;
const SHORTEST = 6;
const STUB = 2;

/** How high a day's bar is, in pixels. A little recorded is still to be seen. */
export function dailyBarHeight(recordedMs: number, mostMs: number): number {
  return recordedMs > 0 ? Math.max(SHORTEST, Math.round((recordedMs / mostMs) * TALLEST)) : STUB;
}
