import { expect, test } from 'vitest';
import { ICONS } from './icons.ts';
import { withOwnIds } from './own-ids.ts';

test('two drawings of one picture keep their own cut-out', () => {
  const [one, other] = [':r1:', '«r2»'].map((instance) => withOwnIds(ICONS.todosActive, instance));
  expect(one).toContain('id="marks-r1"');
  expect(one).toContain('url(#marks-r1)');
  expect(other).toContain('id="marks-r2"');
  expect(other).not.toContain('marks"');
});

test('a picture without ids comes out as it is', () => {
  expect(withOwnIds(ICONS.check, ':r1:')).toBe(ICONS.check);
});

test('what drawn text takes as markup holds no ids, which it would repeat', () => {
  const drawn = Object.entries(ICONS).filter(([name]) => /^file|^sessions$|^todos$/.test(name));
  expect(drawn.length).toBeGreaterThan(10);
  expect(drawn.filter(([, markup]) => / id="/.test(markup))).toEqual([]);
});
