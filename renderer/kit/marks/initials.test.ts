/*
 * Pins how names shorten, including blanks, accents and letters of two code units.
 */
import { expect, it } from 'vitest';
import { initialsOf } from './initials.ts';

it.each([
  ['Mika van der Aoyama', 'MA'],
  [' élodie ', 'É'],
  ['𠮷野 太郎', '𠮷太'],
  ['', ''],
])('shortens "%s" to "%s"', (name, initials) => {
  expect(initialsOf(name)).toBe(initials);
});
