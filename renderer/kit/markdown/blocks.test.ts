/*
 * Holds a drawer from `createBlocks` that keeps its settled blocks between calls against what a
 * text must look like when drawn whole. The order of calls within a test therefore matters.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { createBlocks, type Drawing } from './blocks.ts';
import { markdown } from './renderers.ts';

/**
 * One shared object, since settled blocks are reused only while the drawing is the identical one.
 */
const drawing: Drawing = {
  renderer: markdown,
  given: { instance: '', nameOf: ({ id }) => id, isGone: () => false },
};
const drawnAtOnce = (source: string) => createBlocks()(source, drawing);

/** Pieces whose meaning changes with what comes after them. */
const PIECES = [
  ...[
    '1',
    '2',
    '. ',
    ')',
    '- ',
    '-',
    '--',
    '* ',
    '**',
    '#',
    ' ',
    '    ',
    '> ',
    '|',
    '| - |',
    ':',
    '=',
    '[a]',
    '"t"',
  ],
  ...[
    '`',
    '```',
    '~~~',
    '\n',
    '\n',
    '\n\n',
    '\n\n',
    '\r\n',
    'word',
    'Word two',
    '[a]: /url',
    'https://a.example/',
    '@[todo:x]',
  ],
];

test('a text that grows looks at every moment as if it had come at once', () => {
  fc.assert(
    fc.property(fc.array(fc.constantFrom(...PIECES), { maxLength: 40 }), (pieces) => {
      // A new drawer for each generated text, so nothing settled in one reaches the next.
      const draw = createBlocks();
      let source = '';
      for (const piece of pieces) {
        source += piece;
        expect(draw(source, drawing)).toEqual(drawnAtOnce(source));
      }
    }),
    { numRuns: 1000 },
  );
});

test('the list goes on with its next number', () => {
  const draw = createBlocks();
  const shown = ['1. One\n\n2', '1. One\n\n2. Two', '1. One\n\n2. Two\n\nEnd'].map(
    (source) => draw(source, drawing).length,
  );
  // A lone "2" is a paragraph below the list. "2. Two" joins the list, leaving one block, and
  // "End" adds a second.
  expect(shown).toEqual([2, 1, 2]);
});

test('other surroundings, or another text, are drawn anew', () => {
  const draw = createBlocks();
  const source = 'One @[todo:x]\n\nTwo\n\nThree\n';
  draw(source, drawing);
  // A new object with the same source: the first block was already settled and must still be drawn
  // again.
  const named = { ...drawing, given: { ...drawing.given, nameOf: () => 'Ferry' } };
  expect(draw(source, named)[0]).toContain('Ferry');
  expect(draw('Other\n\nTwo\n\nThree\n', named)[0]).toContain('Other');
});
