import { expect, test } from 'vitest';
import { inParts } from './row-parts.ts';

test('rows keep their parts: earlier ones get their own, later ones fill up the last', () => {
  const rows = (from: number, to: number) =>
    Array.from({ length: to - from }, (_, place) => ({ key: String(from + place) }));
  const parts = inParts(rows(0, 52), inParts(rows(25, 30), []));
  expect(parts.map(({ id, rows }) => `${id}: ${rows.length}`)).toEqual(['0: 20', '20: 5', '25: 20', '45: 7']);

  const unfolded = [...rows(0, 10), ...rows(100, 115), ...rows(10, 20)];
  expect(inParts(unfolded, inParts(rows(0, 20), []))).toEqual([{ id: '0', rows: unfolded }]);
});
