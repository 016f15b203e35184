import { expect, it } from 'vitest';
import {
  type Area,
  BAR_DOCKS,
  BAR_EXTENTS,
  type BarDock,
  type BarExtent,
  barBounds,
  extentsCross,
} from './bar-layout.ts';

const WORK_AREA = { x: 0, y: 25, width: 1440, height: 900 };

it.each<[BarDock, BarExtent, Area, Area]>([
  ['right', 'rest', WORK_AREA, { x: 1376, y: 419, width: 64, height: 112 }],
  ['bottom', 'rest', WORK_AREA, { x: 664, y: 861, width: 112, height: 64 }],
  [
    'left',
    'hover',
    { x: -1280, y: 0, width: 1280, height: 721 },
    { x: -1280, y: 273, width: 224, height: 176 },
  ],
  ['right', 'message', { ...WORK_AREA, width: 500 }, { x: 0, y: 387, width: 500, height: 176 }],
  ['left', 'drag', WORK_AREA, WORK_AREA],
])('stands flush with the %s edge for "%s"', (dock, extent, workArea, bounds) => {
  expect(barBounds(workArea, dock, extent)).toEqual(bounds);
});

it.each(BAR_DOCKS)('has only one pair of extents on the %s dock of which neither holds the other', (dock) => {
  const crossing = BAR_EXTENTS.filter((one) => BAR_EXTENTS.some((other) => extentsCross(dock, one, other)));
  expect(crossing).toEqual(['message', 'panel']);
});
