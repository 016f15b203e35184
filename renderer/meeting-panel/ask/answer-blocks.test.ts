/*
 * Each block and run is flattened to one string, so a mismatch shows its kind and text together.
 */
import { expect, test } from 'vitest';
import { askBlocks, askRuns } from './answer-blocks.ts';

test('lines join into paragraphs until an empty line or a bullet', () => {
  const blocks = askBlocks(' One\r\ntwo\n\n-3 degrees\n- first\n  * second\nafter');
  expect(blocks.map(({ kind, text }) => `${kind} ${text}`)).toEqual([
    'paragraph One\ntwo',
    'paragraph -3 degrees',
    'bullet first',
    'bullet second',
    'paragraph after',
  ]);
});

// Code is set apart before times are looked for, so 12:30 in backticks stays code, while 10:30
// inside bold becomes a run of its own.
test.each([
  ['**Jonas** said _no_ to `**12:30**`', 'bold(Jonas) plain( said ) italic(no) plain( to ) code(**12:30**)'],
  ['At [1:05:09] and 9:15.', 'plain(At ) time(1:05:09) plain( and ) time(9:15) plain(.)'],
  ['__by 10:30__', 'bold(by ) time(10:30)'],
  ['123:45 or 2 * 3 * 4 **open', 'plain(123:45 or 2 * 3 * 4 **open)'],
])('the runs of %s', (block, runs) => {
  expect(
    askRuns(block)
      .map(({ kind, text }) => `${kind}(${text})`)
      .join(' '),
  ).toBe(runs);
});
