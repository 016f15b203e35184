import fc from 'fast-check';
import { expect, test } from 'vitest';
import { cpuTimeOf } from '../../base/fixtures/cpu-time.fixture.ts';
import { bannerText } from './banner-text.ts';
import { findCodeSpans } from './code-spans.ts';

test.each([
  ['**Done.** See [the list](https://example.org/Port_(city)).', 'Done. See the list.'],
  ['Run `**npm** test` now', 'Run **npm** test now'],
  ['\\*not bold\\* and \\`no code\\`', '*not bold* and `no code`'],
  ['snake_case_name, 2*3*4 and __init__', 'snake_case_name, 2*3*4 and init'],
  ['*__~~deep~~__*', 'deep'],
  ['***_~~[**_six_**](x)~~_***', 'six'],
  ['~~old~~ new', 'old new'],
  ['Look at @[session:a1] and @[thread:b2], then @[file:c', 'Look at Session and Agent, then File'],
  ['`` @[session:a1] ``, ` x ` and `@[todo:d]`', 'Session,  x  and @[todo:d]'.replace(/ +/g, ' ')],
  ['\uE0000\uE000 stays a number', '0 stays a number'],
  ['- [x](y) first\r\n- second', 'x first second'],
  ['## Summary\n\n12. not a mark of two lines', 'Summary'],
  ['> > quoted', '> quoted'],
  ['```ts\nconst a = *b*;\n```', 'const a = *b*;'],
  ['~~~~ js\n`x`\n~~~~', '`x`'],
  [' \t \n\n**  **\n\n\nThird', '** **'],
  ['[](x)\n \n> \n\nFourth', 'Fourth'],
  ['会議は**来週の火曜日**です。', '会議は来週の火曜日です。'],
  ['請看*計畫*，2*3*4', '請看計畫，2*3*4'],
  ['', ''],
])('%j reads %j', (markdown, text) => expect(bannerText(markdown)).toBe(text));

test.each([
  ['x'.repeat(400), 'x'.repeat(400)],
  ['x'.repeat(500), `${'x'.repeat(397)}…`],
  [`${'word '.repeat(100)}`, `${'word '.repeat(78)}word…`],
  ['あ'.repeat(134), `${'あ'.repeat(132)}…`],
  [`Claude が${'あ'.repeat(134)}`, `Claude が${'あ'.repeat(129)}…`],
  [`Slack で${'あ'.repeat(128)} README を`, `Slack で${'あ'.repeat(128)}…`],
  ['🙂'.repeat(101), `${'🙂'.repeat(99)}…`],
])('a long text is cut at a word where it has one (%#)', (text, cut) => expect(bannerText(text)).toBe(cut));

test('a banner never has more bytes than it may, nor half a character', () => {
  const markdown = fc.string({ unit: fc.constantFrom(...'ab *_`~[]()@\\\n🙂é'), maxLength: 200 });
  fc.assert(
    fc.property(markdown, fc.integer({ min: 4, max: 60 }), (text, most) => {
      const banner = bannerText(text, most);
      expect(Buffer.byteLength(banner)).toBeLessThanOrEqual(most);
      expect(Buffer.from(banner).toString()).toBe(banner);
    }),
  );
});

test.each([
  ['`a` ``b`c`` `', ['a', 'b`c']],
  ['\\`a` b`', [' b']],
  ['\\\\`a`', ['a']],
  ['\\``a`', ['a']],
  ['```a``', []],
])('the code in %s', (text, code) => {
  const spans = findCodeSpans(text);
  expect(spans.map(({ contentStart, contentEnd }) => text.slice(contentStart, contentEnd))).toEqual(code);
});

test('a fence of 100,000 tildes does not hold the core', () => {
  expect(cpuTimeOf(() => bannerText(`${'~'.repeat(100_000)}\u2028`))).toBeLessThan(1000);
});
