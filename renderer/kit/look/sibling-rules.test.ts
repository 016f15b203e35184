import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

const PAGES = join(import.meta.dirname, '../..');

/**
 * The browser can't tell whom such a rule concerns. At each row that came or went, in whichever list, it styled all the
 * rows after it anew.
 */
test('no rule is for any element whatever that comes after another', () => {
  const sheets = readdirSync(PAGES, { recursive: true, encoding: 'utf8' }).filter((file) =>
    file.endsWith('.css'),
  );
  expect(sheets.length).toBeGreaterThan(0);
  const isCareless = (sheet: string) => /^[^;]* [+~] (\*|div|span)[ ,:]*\{$/m.test(sheet);
  expect(sheets.filter((file) => isCareless(readFileSync(join(PAGES, file), 'utf8')))).toEqual([]);
});
