/*
 * Derives displays afresh from the rectangles in the system state at each question, so no copy of
 * them has to be kept in step. Lookups by point, by rectangle and for the primary display all come
 * down to one search for the nearest. When the rectangles change, the old and new lists are
 * compared place by place and the differences go out as events.
 */
import { EventEmitter } from 'node:events';
import { createEvent } from '../application/events.ts';
import { requireReady } from '../application/refusals.ts';
import { SYSTEM_EDGE, system, systemChanges } from './system.ts';

type Display = Pick<
  Electron.Display,
  'id' | 'label' | 'internal' | 'rotation' | 'scaleFactor' | 'bounds' | 'size' | 'workArea' | 'workAreaSize'
>;

function displayOf(bounds: Electron.Rectangle, place: number): Display {
  // The system's edge comes off the height: of 900 points, 875 remain with a top edge of 25, and
  // 860 with a bottom edge of 40.
  const height = bounds.height - SYSTEM_EDGE.top - SYSTEM_EDGE.bottom;
  return {
    id: place + 1,
    label: `Display ${place + 1}`,
    internal: place === 0,
    rotation: 0,
    scaleFactor: 1,
    bounds,
    size: { width: bounds.width, height: bounds.height },
    workArea: { ...bounds, y: bounds.y + SYSTEM_EDGE.top, height },
    workAreaSize: { width: bounds.width, height },
  };
}

function nearest(point: Electron.Point): Display {
  // Zero inside the display or on its border, otherwise the straight distance to it. For a display
  // from x 0 to 1440, a point at x 1500 and level with it is 60 away.
  const away = ({ bounds: { x, y, width, height } }: Display) =>
    Math.hypot(
      Math.max(x - point.x, 0, point.x - (x + width)),
      Math.max(y - point.y, 0, point.y - (y + height)),
    );
  // On a tie the earlier display wins, as with a point on the border that two of them share.
  return getAllDisplays().reduce((best, each) => (away(each) < away(best) ? each : best));
}

function getAllDisplays(): Display[] {
  requireReady('screen');
  return system.displays.map(displayOf);
}

const events = new EventEmitter();

/** One point is one pixel on every display. */
export const screen = Object.assign(events, {
  getAllDisplays,
  getPrimaryDisplay: () => nearest({ x: 0, y: 0 }),
  getDisplayNearestPoint: nearest,
  getDisplayMatching: ({ x, y, width, height }: Electron.Rectangle) =>
    nearest({ x: x + width / 2, y: y + height / 2 }),
  getCursorScreenPoint: () => ({ ...system.pointer }),
  screenToDipRect: (_window: unknown, area: Electron.Rectangle) => area,
} satisfies Partial<Record<keyof Electron.Screen, unknown>>);

systemChanges.on('displays', (before: { displays: Electron.Rectangle[] }) => {
  // A display's id is its place in the list, so removing the first of two reports the second as
  // removed and, if their bounds differ, the first as changed.
  const [was, is] = [before.displays.map(displayOf), getAllDisplays()];
  for (const display of is.slice(was.length)) events.emit('display-added', createEvent({}), display);
  for (const display of was.slice(is.length)) events.emit('display-removed', createEvent({}), display);
  for (const [place, display] of is.slice(0, was.length).entries()) {
    if (JSON.stringify(display) === JSON.stringify(was[place])) continue;
    events.emit('display-metrics-changed', createEvent({}), display, ['bounds', 'workArea']);
  }
});
