/** Progress from 0 to 1, bent to look natural. Each takes any number and holds it within that range first. */
export const clamp = (part: number): number => Math.min(1, Math.max(0, part));

export const easeOut = (part: number): number => 1 - (1 - clamp(part)) ** 3;

export function easeInOut(part: number): number {
  const x = clamp(part);
  return x < 0.5 ? 4 * x ** 3 : 1 - (2 - 2 * x) ** 3 / 2;
}

export const easeSine = (part: number): number => (1 - Math.cos(Math.PI * clamp(part))) / 2;

/** Goes a little too far before it settles. */
export function backOut(part: number): number {
  const x = clamp(part) - 1;
  return 1 + 2.7 * x ** 3 + 1.7 * x ** 2;
}
