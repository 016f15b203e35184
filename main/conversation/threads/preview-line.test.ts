/*
 * Runs Markdown samples through previewLine, which makes one line of at most 200 characters, and
 * through plainText, which keeps line breaks.
 */
import { expect, test } from 'vitest';
import { plainText, previewLine } from './preview-line.ts';

// In the last row the emoji's two UTF-16 units stand at places 199 and 200; the ellipsis needs
// one, so the emoji goes whole.
test.each([
  ['# Title\n\n- one\n- **two**', 'Title one two'],
  ['[site](https://a.example/x_(y)) and ![picture](a.png)', 'site and picture'],
  ['```ts\nconst a = 1;\n```\nDone', 'const a = 1; Done'],
  ['[app/[id]/page.tsx](app/page.tsx) changed', 'app/[id]/page.tsx changed'],
  ['- one\r\n- two', 'one two'],
  ['> quoted\n1. first\n2) second', 'quoted first second'],
  ['3.14 is *about* ~~three~~ `pi`', '3.14 is about three pi'],
  ['a'.repeat(300), `${'a'.repeat(199)}…`],
  [`${'a'.repeat(198)}🙂${'b'.repeat(9)}`, `${'a'.repeat(198)}…`],
])('%j previews as “%s”', (markdown, line) => {
  expect(previewLine(markdown)).toBe(line);
});

test('plain text keeps its lines', () => {
  expect(plainText(' One  \n\n  two\n')).toBe('One\ntwo');
});
