import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, describe, expect, test } from 'vitest';
import { expectMode } from './fixtures/posix.fixture.ts';
import { createRecordFile } from './record-file.ts';

const isText = (value: unknown): value is string => typeof value === 'string';

let path: string;
beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'record-file-'));
  path = join(folder, 'settings', 'general.json');
  return () => rmSync(folder, { recursive: true });
});

function stored(text: string, options?: { durable: boolean }) {
  createRecordFile(path, isText).set('made', 'the folder');
  writeFileSync(path, text);
  return createRecordFile(path, isText, options);
}

test('keeps what was set for the next start, for the owner alone', () => {
  const file = createRecordFile(path, isText);
  expect(file.all()).toEqual({});
  file.set('appearance', 'dark');
  file.update({ appearance: undefined, language: 'ja-JP', __proto__x: 'odd' });

  expect(createRecordFile(path, isText).all()).toEqual({ language: 'ja-JP', __proto__x: 'odd' });
  expectMode(path, 0o600);
  expect(existsSync(`${path}.tmp`)).toBe(false);
});

test.each(['{"broken', '["a"]', '"text"', 'null'])(
  'reads %s as nothing stored, and does not destroy it',
  (text) => {
    const file = stored(text);
    expect(file.all()).toEqual({});
    file.set('a', '1');
    file.set('b', '2');
    expect(readFileSync(`${path}.unread`, 'utf8')).toBe(text);
  },
);

test('a file that could be neither read nor moved is still put aside once it is free', () => {
  const file = stored('{"broken');
  const inTheWay = [`${path}.unread`, `${path}.tmp`];
  for (const place of inTheWay) mkdirSync(place);
  expect(() => file.set('a', '1')).toThrow();
  for (const place of inTheWay) rmSync(place, { recursive: true });
  file.set('b', '2');
  expect(readFileSync(`${path}.unread`, 'utf8')).toBe('{"broken');
});

test('drops an entry that does not pass, and keeps the others', () => {
  expect(stored('{"a":"1","b":2,"__proto__":"kept"}').all()).toEqual(
    JSON.parse('{"a":"1","__proto__":"kept"}'),
  );
});

describe('a durable file', () => {
  test.each(['{"a":"1","b":2}', '[]', 'null'])('refuses %s each time, and writes nothing over it', (text) => {
    const file = stored(text, { durable: true });
    expect(() => file.get('a')).toThrow('Invalid durable record');
    expect(() => file.set('a', '2')).toThrow('Invalid durable record');
    expect(readFileSync(path, 'utf8')).toBe(text);
  });

  test('begins empty where there is none yet', () => {
    expect(createRecordFile(path, isText, { durable: true }).get('a')).toBeUndefined();
  });
});

test('an update that cannot be written leaves the record as it was', () => {
  const file = createRecordFile(path, isText);
  file.set('a', '1');
  // The folder's place is taken by a file, which no user's rights get around.
  const blocked = createRecordFile(join(path, 'inside-a-file.json'), isText);
  expect(() => blocked.update({ a: '1' })).toThrow();
  expect(blocked.get('a')).toBeUndefined();
});
