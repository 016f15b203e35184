import { expect, test } from 'vitest';
import { capLines } from './code-text.ts';
import { LANGUAGES } from './colouring/grammars.ts';
import { highlightLines } from './colouring/highlight-lines.ts';
import type { TokenLine } from './colouring/token.ts';
import { type CodeLanguage, languageForFileName } from './file-language.ts';
import { findMatches, rangesByLine, splitTokens } from './find/matches.ts';

test.each([
  ['report.final.py', 'python'],
  ['Main.PY', 'python'],
  ['notebook.ipynb', 'json'],
  ['Makefile', undefined],
  ['notes.', undefined],
  ['src.py/readme', undefined],
])('%s is written in %s', (name, language) => {
  expect(languageForFileName(name)).toBe(language);
});

test.each([
  ['', []],
  ['\n', ['']],
  ['a\n', ['a']],
  ['a\n\n', ['a', '']],
  ['a\rb\r\nc', ['a', 'b', 'c']],
])('%j has its lines', (text, lines) => {
  expect(capLines(text)).toEqual({ lines, cut: false });
});

test('a long text is cut at a line', () => {
  expect(capLines('a\nb\n', 2).cut).toBe(false);
  expect(capLines('a\nb\nc', 2)).toEqual({ lines: ['a', 'b'], cut: true });
});

test.each([
  ['a.b', ['a.b axb'], [[0, 3]]],
  [
    'ABC',
    ['xabc Abc'],
    [
      [1, 4],
      [5, 8],
    ],
  ],
  [
    'aa',
    ['aaaa'],
    [
      [0, 2],
      [2, 4],
    ],
  ],
  [
    '(',
    ['f(', '('],
    [
      [1, 2],
      [0, 1],
    ],
  ],
  ['ss', ['ß'], []],
  ['', ['a'], []],
])('finds "%s"', (query, lines, places) => {
  expect(findMatches(lines, query).map(({ start, end }) => [start, end])).toEqual(places);
});

test('a match keeps the colours of what it lies across', () => {
  const [red, blue] = [{ '--light': 'red' }, { '--light': 'blue' }];
  const line: TokenLine = [
    { content: 'let ', style: red },
    { content: 'berth', style: blue },
  ];
  const ranges = rangesByLine(findMatches(['let berth'], 't b'), 0).get(0) ?? [];
  expect(splitTokens(line, ranges)).toEqual([
    { content: 'le', style: red },
    { content: 't ', style: red, match: 'current' },
    { content: 'b', style: blue, match: 'current' },
    { content: 'erth', style: blue },
  ]);
});

async function coloured(
  lines: readonly string[],
  language: CodeLanguage,
  signal = new AbortController().signal,
) {
  const all: TokenLine[] = [];
  for await (const slice of highlightLines(lines, language, signal)) all.push(...slice);
  return all;
}

test('a comment that was opened long before is still one', async () => {
  const inside = Array.from({ length: 250 }, (_, line) => `let line = ${line};`);
  const lines = ['/*', ...inside, '*/', 'let end = 1;', 'x'.repeat(5000)];
  const tokens = await coloured(lines, 'typescript');
  expect(tokens.map((line) => line.map(({ content }) => content).join(''))).toEqual(lines);
  expect(tokens[240]).toHaveLength(1);
  expect(tokens[240]?.[0]?.style).toEqual(tokens[0]?.[0]?.style);
  expect(tokens[252]?.length).toBeGreaterThan(2);
});

test('no colouring goes on after its end', async () => {
  const leaving = new AbortController();
  const slices = highlightLines(
    Array.from({ length: 500 }, () => 'a'),
    'css',
    leaving.signal,
  );
  await slices.next();
  leaving.abort();
  await expect(slices.next()).rejects.toThrow('aborted');
});

test.each(Object.keys(LANGUAGES))('%s can be read', async (language) => {
  const [line] = await coloured(['class "a" 1'], language as CodeLanguage);
  expect(line?.map(({ content }) => content).join('')).toBe('class "a" 1');
});
