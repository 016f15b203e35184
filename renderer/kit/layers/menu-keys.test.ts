import { expect, test } from 'vitest';
import { meantChoice, nextChoice } from './menu-keys.ts';

const CHOICES = ['Edit', 'Share', 'Save', ' delete'];
const press = (key: string, held = {}) => ({ key, ctrlKey: false, metaKey: false, altKey: false, ...held });

test.each([
  ['the first arrow down lights the first', -1, 'ArrowDown', 0],
  ['the first arrow up lights the last', -1, 'ArrowUp', 3],
  ['down goes round', 3, 'ArrowDown', 0],
  ['up goes round', 0, 'ArrowUp', 3],
  ['a letter finds the next that begins with it', 1, 's', 2],
  ['and starts again from the top', 2, 'S', 1],
  ['blanks before a word do not count', 0, 'd', 3],
  ['a letter that none begins with does nothing', 0, 'x', undefined],
  ['a blank is the choice’s own', 0, ' ', undefined],
])('%s', (_, lit, key, next) => {
  expect(nextChoice(CHOICES, lit, press(key))).toBe(next);
});

test.each([
  ['letters in a row find a word that begins with them', 1, 's', 'a', 2],
  ['and stay with it', 2, 's', 'a', 2],
  ['unless none does: then the last letter counts', 1, 's', 's', 2],
])('%s', (_, lit, typed, key, next) => {
  expect(nextChoice(CHOICES, lit, press(key), typed)).toBe(next);
});

test('a shortcut is no letter, and an empty menu has nothing to light', () => {
  expect(nextChoice(CHOICES, 0, press('s', { metaKey: true }))).toBeUndefined();
  expect(nextChoice([], -1, press('ArrowDown'))).toBeUndefined();
});

test.each([
  ['', undefined],
  ['wor', 'Homework'],
  [' work ', 'Work'],
])('Return behind "%s" takes %s', (search, meant) => {
  expect(meantChoice(['Homework', 'Work'], search, (name) => name)).toBe(meant);
});
