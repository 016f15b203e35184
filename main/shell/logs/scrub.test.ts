import { expect, test } from 'vitest';
import { cpuTimeOf } from '../../base/fixtures/cpu-time.fixture.ts';
import { scrubSecrets, scrubText } from './scrub.ts';

test.each([
  ['refused: Bearer abc.def-123 end', 'refused: <secret> end'],
  ['key sk-ant-api03-xyz and ghp_abc123.', 'key <secret> and <secret>'],
  ['open /Users/mika/Notes/plan.md failed', 'open <path> failed'],
  ['open "/Users/mika/My Notes/plan.md" failed', 'open <path> failed'],
  ["'~/Library/App Support' is gone", '<path> is gone'],
  ['C:\\Program Files\\Noriva\\noriva.exe stopped', '<path> stopped'],
  ['at \\\\server\\share\\x.txt, again', 'at <path>, again'],
  ['session 018f3b1e-9a3c-7cc1-8f11-0242ac120002 ended', 'session <id> ended'],
  ['  many\n\n  blanks\t', 'many blanks'],
])('%j is reported as %j', (text, scrubbed) => {
  expect(scrubText(text)).toBe(scrubbed);
});

test('a long text is cut to the limit', () => {
  expect(scrubText('word '.repeat(50), 200)).toHaveLength(200);
  expect(scrubText('word '.repeat(50)).endsWith('…')).toBe(true);
});

test('only the secrets go where the rest is meant to stay', () => {
  expect(scrubSecrets('Bearer x from /home/mika')).toBe('<secret> from /home/mika');
});

test.each([
  ['folders', 'C:\\'.padEnd(200_000, 'a ')],
  ['folders, and 6 MB more', 'C:\\'.padEnd(6_200_000, 'a\\')],
  ['backslashes', '\\'.repeat(200_000)],
  ['dots', `C:\\${'a.b '.repeat(50_000)}`],
  ['quotes', '"/'.repeat(100_000)],
])('a page that logs 200 KB of %s does not hold the core', (_, text) => {
  expect(cpuTimeOf(() => scrubText(text))).toBeLessThan(1000);
});
