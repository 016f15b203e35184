import { expect, test } from 'vitest';
import { dropPlace } from './thread-order.ts';

test.each([
  { above: 1000, below: 500, now: 2000, place: 750 },
  { above: 1000, below: undefined, now: 2000, place: -59_000 },
  { above: undefined, below: 500, now: 2000, place: 2000 },
  { above: undefined, below: 5000, now: 2000, place: 5001 },
  { above: undefined, below: undefined, now: 2000, place: 2000 },
])('a row dropped between $above and $below stands at $place', ({ above, below, now, place }) => {
  expect(dropPlace(above, below, now)).toBe(place);
});
