import { expect, test } from 'vitest';
import { actualSize, clampView, fitView, isFit, zoomAt } from './image-view.ts';

const STAGE = { width: 800, height: 600 };
const SMALL = { width: 200, height: 100 };
const LARGE = { width: 4000, height: 3000 };

test('a small picture shows as it is and stays in the middle, a large one fits', () => {
  expect(fitView(STAGE, SMALL)).toEqual({ scale: 1, x: 0, y: 0 });
  expect(clampView({ scale: 1, x: 50, y: -50 }, STAGE, SMALL)).toMatchObject({ x: 0, y: expect.closeTo(0) });
  expect(fitView(STAGE, LARGE).scale).toBe(0.2);
  expect(fitView(STAGE, { width: 0, height: 0 }).scale).toBe(1);
});

test.each([
  [SMALL, 0.25],
  [LARGE, 0.05],
])('%o can be zoomed between %d and eight times its size', (image, least) => {
  const fit = fitView(STAGE, image);
  expect(zoomAt(fit, 0.001, STAGE, image).scale).toBeCloseTo(least);
  expect(zoomAt(fit, 1000, STAGE, image).scale).toBe(8);
});

test('the point under the pointer stays there, until the edge of the picture is reached', () => {
  const anchor = { x: 100, y: -40 };
  const near = zoomAt(fitView(STAGE, LARGE), 3, STAGE, LARGE, anchor);
  // A point of the picture, counted from its own centre.
  const under = ({ scale, x, y }: typeof near) => [(anchor.x - x) / scale, (anchor.y - y) / scale];
  expect(under(near)).toEqual([500, -200].map((each) => expect.closeTo(each)));
  expect(under(actualSize(STAGE, LARGE, anchor))).toEqual([500, -200].map((each) => expect.closeTo(each)));

  expect(clampView({ scale: 0.4, x: 9999, y: -9999 }, STAGE, LARGE)).toEqual({ scale: 0.4, x: 400, y: -300 });
  expect(isFit(near, STAGE, LARGE)).toBe(false);
  expect(isFit(zoomAt(near, 1 / 3, STAGE, LARGE), STAGE, LARGE)).toBe(true);
});
