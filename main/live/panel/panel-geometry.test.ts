import { expect, test } from 'vitest';
import {
  besidePill,
  clampOpenHeight,
  OPEN_WIDTH,
  openSize,
  pillBody,
  pillFrame,
  placementAfterDrag,
  tooltipFrame,
} from './panel-geometry.ts';
import { type PanelPlacement, parsePlacement } from './panel-placement.ts';

const AREA = { x: 0, y: 0, width: 1920, height: 1040 };
const DEFAULT = { edge: 'right', topFraction: 0.3, open: false } as const;
const frame = (x: number, y: number, width: number, height: number) => ({ x, y, width, height });

test.each<[PanelPlacement, ...number[][]]>([
  [DEFAULT, [1890, 312, 22, 110], [1604, 312, 308, 388], [1598, 322]],
  [{ ...DEFAULT, edge: 'left', panelHeight: 500 }, [8, 312, 22, 110], [8, 312, 308, 500], [38, 322]],
  [{ ...DEFAULT, topFraction: 1 }, [1890, 930, 22, 110], [1604, 652, 308, 388], [1598, 940]],
  [
    { edge: 'bottom', alongFraction: 0.5, open: true },
    [918, 1010, 110, 22],
    [676, 734, 568, 298],
    [818, 946],
  ],
])('pill, open panel and tooltip at %j', (placement, ...expected) => {
  const { edge } = placement;
  const pill = pillFrame(placement, AREA);
  const open = besidePill(openSize(placement, OPEN_WIDTH, AREA), pillBody(pill, edge), edge, AREA);
  const { x, y } = tooltipFrame(pill, edge);
  expect([pill, open, { x, y }].map(Object.values)).toEqual(expected);
});

test('the open panel is never too low to use, nor most of the screen', () => {
  const heights = [
    clampOpenHeight(1000, AREA),
    clampOpenHeight(100, AREA),
    clampOpenHeight(500, { ...AREA, height: 300 }),
  ];
  expect(heights).toEqual([728, 228, 228]);
});

test.each([
  [frame(100, 400, 22, 110), { edge: 'left', topFraction: 400 / 1040 }],
  [frame(949, -50, 22, 110), { edge: 'right', topFraction: 0 }],
  [frame(469, 809, 22, 110), { edge: 'left', topFraction: 809 / 1040 }],
  [frame(469, 810, 22, 110), { edge: 'bottom', alongFraction: 0.25 }],
  [frame(918, 1010, 110, 22), { edge: 'bottom', alongFraction: 0.5 }],
])('a window let go at %j', (letGo, place) => {
  const kept = { open: true, panelHeight: 300 };
  expect(placementAfterDrag(letGo, AREA, { ...DEFAULT, ...kept })).toEqual({ ...place, ...kept });
});

test.each([
  [undefined, DEFAULT],
  ['{"edge":', DEFAULT],
  ['null', DEFAULT],
  ['{"edge":"top","open":1,"panelHeight":"300"}', DEFAULT],
  [
    '{"edge":"bottom","alongFraction":2,"panelHeight":0}',
    { edge: 'bottom', alongFraction: 0.5, open: false },
  ],
  [
    '{"edge":"left","topFraction":0,"open":true,"panelHeight":300}',
    { edge: 'left', topFraction: 0, open: true, panelHeight: 300 },
  ],
])('the placement in %s', (text, placement) => {
  expect(parsePlacement(text)).toEqual(placement);
});
