/*
 * Reads one text into lines, then a second against the first's lines, and checks by object
 * identity which records were reused.
 */
import { expect, test } from 'vitest';
import { runsOf } from '../looks/look-runs.ts';
import { type FieldLine, linesOf } from './field-lines.ts';

const read = (text: string, before: FieldLine[] = []) =>
  linesOf(
    runsOf(text, () => false),
    before,
  );

// In the doubled "a" case both old lines match from the top, so none is left to match from the
// bottom.
test.each([
  ['a\nb\nc', 'a\nbb\nc', ['bb']],
  ['a\nb\nc', '\na\nb\nc', ['']],
  ['a\nb\nc', 'ab\nc', ['ab']],
  ['a\na', 'a\na\na', ['a']],
  ['**a\nb\nc\n\nd', '**a\nb\nc**\n\nd', ['**a', 'b', 'c**']],
  ['a\n\n', '', []],
])('from %j to %j, only %j is drawn anew', (from, to, anew) => {
  const before = read(from);
  const after = read(to, before);
  const wordsOf = ({ runs }: FieldLine) => runs.map(({ text }) => text).join('');
  expect(after.map(wordsOf)).toEqual(to.split('\n'));
  expect(after.filter((line) => !before.includes(line)).map(wordsOf)).toEqual(anew);
  expect(new Set(after.map(({ key }) => key)).size).toBe(after.length);
});
