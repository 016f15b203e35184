/** Thirty days as a ring, clockwise from twelve o'clock: on the activity page and in the picture to share. */
import type { RecentDay } from './summary.ts';

const RING_GAP_DEGREES = 2.6;

/** How a day is drawn. `weight` is its recorded time against the most of any day. */
export type DayMark =
  { kind: 'used'; weight: number; fullest: boolean } | { kind: 'rest' } | { kind: 'empty' };

export interface Point {
  x: number;
  y: number;
}

/** In degrees, clockwise from three o'clock. */
export interface Arc {
  start: number;
  end: number;
}

export function dayMarks(days: readonly Pick<RecentDay, 'used' | 'recordedMs' | 'isWeekend'>[]): DayMark[] {
  const most = Math.max(0, ...days.map(({ recordedMs }) => recordedMs));
  return days.map(({ used, recordedMs, isWeekend }) => {
    if (!used) return { kind: isWeekend ? 'rest' : 'empty' };
    return {
      kind: 'used',
      weight: most > 0 ? recordedMs / most : 0,
      fullest: most > 0 && recordedMs === most,
    };
  });
}

export function dayArcs(count: number): Arc[] {
  const step = 360 / Math.max(1, count);
  return Array.from({ length: count }, (_, place) => {
    const start = -90 + place * step + RING_GAP_DEGREES / 2;
    return { start, end: start + step - RING_GAP_DEGREES };
  });
}

/** An arc as the data of an SVG path. */
export function arcPath(center: Point, radius: number, { start, end }: Arc): string {
  const [from, to] = [pointAt(center, radius, start), pointAt(center, radius, end)];
  return ['M', from.x, from.y, 'A', radius, radius, '0 0 1', to.x, to.y].join(' ');
}

export function arcMidpoint(center: Point, radius: number, { start, end }: Arc): Point {
  return pointAt(center, radius, (start + end) / 2);
}

function pointAt(center: Point, radius: number, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  return { x: center.x + radius * Math.cos(angle), y: center.y + radius * Math.sin(angle) };
}
