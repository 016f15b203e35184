/*
 * Checks how Markdown is found in a draft and how its markers are shown and selected.
 * `constructsOf` is held against expected slices and against `readBlock` on the whole text. Its
 * constructs are also what `runsOf` and `overHidden` work on in the later tests.
 */
import { expect, test } from 'vitest';
import { ALL_MARKS, pillMark } from '../draft/pill-marks.ts';
import { constructsOf } from './constructs.ts';
import { runsOf } from './look-runs.ts';
import { readBlock } from './read-block.ts';
import { overHidden, shownAt, shownTest } from './shown-markers.ts';

const P = pillMark('p');

test.each([
  ['some words **in bold here** and `a bit of code`', ['bold **in bold here**', 'code `a bit of code`']],
  ['__b__ *b* `open \\**no**', []],
  ['``a`b``', ['code ``a`b``']],
  ['***b***', ['bold **b**']],
  ['- a\n* b\n\n> + c\n\n-d\n1. e', ['list -', 'list *', 'list +']],
  [`  ${P} **a${P}b**`, [`bold **a${P}b**`]],
  ['<b>**html is words**</b>', ['bold **html is words**']],
  ['```\n**a**\n\n- b\n```\n**after**', ['bold **after**']],
  ['~~~\n\n`never closed`', []],
  ['今日は**大切な打ち合わせ**です', ['bold **大切な打ち合わせ**']],
])('the constructs of %j', (draft, found) => {
  expect(constructsOf(draft).map(({ kind, start, end }) => `${kind} ${draft.slice(start, end)}`)).toEqual(
    found,
  );
});

test('reading an outline block by block finds what the parser finds in the whole text', () => {
  const pieces = [
    '**',
    '**',
    '`',
    '*',
    '\n',
    '\n\n',
    '- ',
    '```',
    '~~~',
    '> ',
    '  ',
    ' ',
    'long words',
    'word',
    '1. ',
    '.',
    '# ',
    '\\',
  ];
  // The fixed seed gives the same 3000 texts on every run. The products stay below 2 ** 53, so no
  // step is rounded.
  let seed = 1;
  const next = () => {
    seed = (seed * 48_271) % 2_147_483_647;
    return pieces[seed % pieces.length];
  };
  for (let round = 0; round < 3000; round += 1) {
    // Sixteen pieces of at most 10 characters stay below the 400 from which `readBlock` may cut,
    // so it parses the whole text.
    const text = Array.from({ length: 16 }, next).join('').trim();
    expect(constructsOf(text), JSON.stringify(text)).toEqual(readBlock(text).constructs);
  }
});

// Each "> - " holds two signs, so the 400 that are read give 200 bullets. In the second row
// `**code**` isn't found, because the search goes on behind the closing `~~~`.
test.each([
  ['lists in quotes in lists', '> - '.repeat(15_000), 200],
  ['fenced code', `~~~\n${'a_b '.repeat(1000)}\n\n**code**\n~~~`, 0],
])(
  'a block of thousands of signs is read only at its start, and the next one whole: %s',
  (_, block, read) => {
    const draft = `${block}\n\n**after**`;
    const found = constructsOf(draft);
    expect([found.length - 1, draft.slice(found.at(-1)?.start)]).toEqual([read, '**after**']);
  },
);

test('runs hold every character, and markers show only where the selection touches their span', () => {
  const text = `**a\`b\`**${P}\`c\``;
  // The caret at 1 touches the bold span, 0 to 8, but neither code span: they start at 3 and 9.
  const runs = runsOf(text, shownTest(shownAt(text, [1, 1])), ALL_MARKS);
  expect(runs.map((run) => `${run.text}:${run.hidden ? 'hidden' : run.look}`)).toEqual([
    '**:marker',
    'a:bold',
    '`:hidden',
    'b:bold code',
    '`:hidden',
    '**:marker',
    `${P}:apart`,
    '`:hidden',
    'c:code',
    '`:hidden',
  ]);
  expect([0, 2, 7, 8].map((at) => shownAt('a **b** c', [at, at]))).toEqual(['', '2', '2', '']);
});

// In the first row, 3 to 5 covers the code's content and grows to 2 to 6; that covers the bold
// content and grows to 0 to 8.
test.each([
  ['**`ab`**', 3, 5, [0, 8]],
  ['**ab**', 2, 3, [2, 3]],
  ['**ab**', 2, 2, [2, 2]],
])('selecting in %j from %i to %i means %j', (text, from, to, range) => {
  expect(overHidden(constructsOf(text), () => false, from, to)).toEqual(range);
});
