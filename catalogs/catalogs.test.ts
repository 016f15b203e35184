import { describe, expect, test } from 'vitest';
import type { AppLanguage } from './languages.ts';
import { RESOURCES } from './translator.ts';

type Texts = (typeof RESOURCES)[AppLanguage];

function flat(texts: Texts, path = ''): [string, string][] {
  return Object.entries(texts).flatMap(([name, text]): [string, string][] =>
    typeof text === 'string' ? [[path + name, text]] : flat(text, `${path}${name}.`),
  );
}

const placeholdersOf = (text: string) => (text.match(/\{\{\w+\}\}/g) ?? []).sort();
const english = new Map(flat(RESOURCES['en-US']));

/** These languages have one form for every number, but some texts are written out for one as well. */
const withOneForm = [...english.keys()].filter((key) => key.endsWith('_one'));

describe.each(['ja-JP', 'zh-TW'] as const)('the catalog of %s', (language) => {
  const texts = new Map(flat(RESOURCES[language]));

  test('has every text, in the order of the English ones, but for forms that its numbers never take', () => {
    const expected = [...english.keys()].filter((key) => texts.has(key) || !withOneForm.includes(key));
    expect([...texts.keys()]).toEqual(expected);
    expect(english.size - texts.size).toBe(94);
  });

  test('fills in the same places as the English texts', () => {
    const different = [...texts].filter(
      ([key, text]) => placeholdersOf(text).join() !== placeholdersOf(english.get(key) ?? '').join(),
    );
    expect(different).toEqual([]);
  });
});

test('no text is empty, and each that is told for one is told for more', () => {
  expect([...english].filter(([, text]) => text.trim() === '')).toEqual([]);
  expect(withOneForm.filter((key) => !english.has(key.replace(/_one$/, '_other')))).toEqual([]);
});
