/*
 * Builds a check for one page file and asks it about file URLs, whose escapes and drive letter may
 * be written differently from the path.
 */
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, test } from 'vitest';
import { IS_POSIX } from '../base/fixtures/posix.fixture.ts';
import { createSenderCheck } from './sender-check.ts';

/**
 * With the slash, resolve takes the drive path as absolute on POSIX too, instead of putting it
 * below the working directory.
 */
const ROOT = IS_POSIX ? '/' : '';

test.each([
  ['a "%" in a folder', '/100% sure/%41/index.html', '/100% sure/%41/index.html', true],
  ['a drive that was written small', `${ROOT}c:/Noriva/index.html`, `${ROOT}C:/Noriva/index.html`, true],
  ['the folder that an escape would name', '/%41/index.html', '/A/index.html', false],
])('%s', (_, path, shown, isTrusted) => {
  const isOwn = createSenderCheck({ kind: 'file', path: resolve(path) });
  expect(isOwn(pathToFileURL(shown).href)).toBe(isTrusted);
});
