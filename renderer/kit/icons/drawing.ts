/**
 * How the product's pictures are drawn: as lines with round ends and joins, one weight for all. Each picture has
 * a box of its own to be laid out in, and the weight follows it, so that pictures look alike wherever they are
 * shown at one size. None of them says anything to assistive technology: the control around it has the name.
 */

const LINES_TO_A_BOX = 15;

/** @__NO_SIDE_EFFECTS__ */
export function outline(shapes: string, width = 24, height = width, start = 0): string {
  const weight = Number((Math.max(width, height) / LINES_TO_A_BOX).toFixed(2));
  return `<svg viewBox="${start} ${start} ${width} ${height}" fill="none" stroke="currentColor" stroke-width="${weight}" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${shapes}</svg>`;
}

/** @__NO_SIDE_EFFECTS__ */
export function solid(shapes: string, width = 24, height = width): string {
  return `<svg viewBox="0 0 ${width} ${height}" fill="currentColor" aria-hidden="true">${shapes}</svg>`;
}
