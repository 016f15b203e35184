import fc from 'fast-check';
import { expect, test } from 'vitest';
import { withKnownParts } from './unchanged-parts.ts';

test('an answer always says what the core said', () => {
  const value = fc.jsonValue();
  fc.assert(
    fc.property(value, value, (known, answer) => {
      expect(withKnownParts(known, answer)).toEqual(answer);
      expect(withKnownParts(answer, structuredClone(answer))).toBe(answer);
    }),
  );
});

test('rows that say the same stay the very same, wherever they moved', () => {
  const known = [
    { id: 'a', title: 'Harbour', tags: ['tour'] },
    { id: 'b', title: 'Ferry', tags: ['tour'] },
  ];
  const [a, b] = known;
  const answer = withKnownParts(known, [
    { id: 'c', title: 'New', tags: [] },
    { id: 'b', title: 'Ferry times', tags: ['tour'] },
    { id: 'a', title: 'Harbour', tags: ['tour'] },
  ]);
  expect(answer[2]).toBe(a);
  expect(answer[1]).toEqual({ id: 'b', title: 'Ferry times', tags: ['tour'] });
  expect(answer[1]?.tags).toBe(b?.tags);
  // Whoever remembers it as well has nothing left to compare.
  expect(withKnownParts(known, answer)).toBe(answer);
});
