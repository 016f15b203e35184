import { expect, test } from 'vitest';
import { cropSquare, dragged, WHOLE } from './crop.ts';
import { meterShare, meterText, resetLine } from './plan-words.ts';

test.for([
  [
    { width: 1000, height: 2000 },
    { zoom: 1, x: 0.5, y: 0.5 },
    { x: 0, y: 500, size: 1000 },
  ],
  [
    { width: 1200, height: 900 },
    { zoom: 3, x: 0.5, y: 0.5 },
    { x: 450, y: 300, size: 300 },
  ],
  [
    { width: 1000, height: 1000 },
    { zoom: 1, x: 0.9, y: 0 },
    { x: 0, y: 0, size: 1000 },
  ],
  [
    { width: 1000, height: 1000 },
    { zoom: 2, x: 1, y: 0 },
    { x: 500, y: 0, size: 500 },
  ],
] as const)('of %o, %o cuts out %o', ([picture, crop, square]) => {
  expect(cropSquare(picture, crop)).toEqual(square);
});

test('the picture follows the pointer, and its middle never leaves it', () => {
  const picture = { width: 2000, height: 1000 };
  const moved = dragged(picture, WHOLE, { x: 120, y: 0 });
  expect(moved.x).toBeCloseTo(0.25);
  expect(cropSquare(picture, moved).x).toBe(0);
  expect(dragged(picture, WHOLE, { x: -9999, y: 9999 })).toEqual({ zoom: 1, x: 1, y: 0 });
});

test.for([
  [{ used: 7, limit: null }, 'Unlimited', undefined],
  [{ used: 95, limit: 100 }, '95 / 100 chats', 95],
  [{ used: 150, limit: 100 }, '150 / 100 chats', 100],
  [{ used: 1, limit: 0 }, '1 / 0 chats', undefined],
] as const)('%o reads %s', ([meter, text, share]) => {
  expect([meterText(meter, 'chats'), meterShare(meter)]).toEqual([text, share]);
});

test('the period ends in whole days, today in none', () => {
  const now = new Date(2026, 4, 12, 23);
  const endingOn = (day: number) => resetLine(new Date(2026, 4, day, 1).toISOString(), now);
  expect([endingOn(12), endingOn(13), endingOn(20), endingOn(2)]).toEqual([
    '0 days · May 12',
    '1 day · May 13',
    '8 days · May 20',
    '0 days · May 2',
  ]);
  expect(resetLine('soon', now)).toBeUndefined();
  expect(resetLine(undefined, now)).toBeUndefined();
});
