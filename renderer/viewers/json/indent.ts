/** How far a level is set in, in pixels. */
export const STEP = 16;

export function indentOf(depth: number) {
  return { marginInlineStart: depth * STEP };
}
