/**
 * Pictures that are only a shape, coloured for a taskbar that doesn't do it. They have four bytes a pixel, the last of
 * them alpha, and the colours are multiplied by it already: white is alpha itself.
 */
import { within } from '../../base/values/within.ts';

/** White on a dark taskbar, else black. */
export function tintTemplate(bitmap: Buffer, dark: boolean): Buffer {
  const tinted = Buffer.from(bitmap);
  for (let at = 0; at < tinted.length; at += 4) paint(tinted, at, tinted[at + 3] ?? 0, dark);
  return tinted;
}

const DESIGN_SIZE = 36;
const BADGE = { center: 7, radius: 5, air: 7 };

/** A dot that tells a development run from an installed copy beside it. */
export function devBadge(bitmap: Buffer, width: number, dark: boolean): Buffer {
  const badged = Buffer.from(bitmap);
  const unit = width / DESIGN_SIZE;
  for (let at = 0; at < badged.length; at += 4) {
    const pixel = at / 4;
    const x = ((pixel % width) + 0.5) / unit - BADGE.center;
    const y = (Math.floor(pixel / width) + 0.5) / unit - BADGE.center;
    const distance = Math.hypot(x, y);
    if (distance >= BADGE.air) continue;
    const coverage = within(0, BADGE.radius + 0.5 - distance, 1);
    paint(badged, at, Math.round(255 * coverage), dark);
  }
  return badged;
}

function paint(bitmap: Buffer, at: number, alpha: number, dark: boolean): void {
  bitmap.fill(dark ? alpha : 0, at, at + 3);
  bitmap[at + 3] = alpha;
}
