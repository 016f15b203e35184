import { expect, test } from 'vitest';
import { stripTimestamps } from './seek-chips.ts';

test.each([
  ['- [01:05] Budget', '- Budget'],
  ['  2) [1:02:03]Budget', '  2) Budget'],
  ['12:30-15:00 **Budget**', '**Budget**'],
  ['12:30 Budget', '12:30 Budget'],
  ['- Budget [01:05]', '- Budget [01:05]'],
  ['```\n- [01:05] Budget\n```\n- [01:05] Budget', '```\n- [01:05] Budget\n```\n- Budget'],
])('"%s" leaves as "%s"', (notes, text) => {
  expect(stripTimestamps(notes)).toBe(text);
});
