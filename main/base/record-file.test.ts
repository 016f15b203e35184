import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, describe, expect, test } from 'vitest';
import { HELD, holdFiles } from './fixtures/held-files.fixture.ts';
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

test('an entry of another version is not shown, and stays for it until its key is written here', () => {
  const file = stored('{"a":"1","b":2,"c":[3],"d":4,"__proto__":"kept"}');
  expect(file.all()).toEqual(JSON.parse('{"a":"1","__proto__":"kept"}'));
  file.set('b', '2');
  file.delete('d');
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual(
    JSON.parse('{"a":"1","b":"2","c":[3],"__proto__":"kept"}'),
  );
});

describe('while another program holds the file', () => {
  test('nothing is written over it, and what was set meanwhile comes on top of what it holds', () => {
    const file = stored('{"a":"1","b":"2"}');
    const release = holdFiles();
    expect(file.get('a')).toBeUndefined();
    expect(() => file.set('b', '3')).toThrow(HELD);
    expect(() => file.update({ a: undefined })).toThrow(HELD);
    expect(() => file.delete('a')).toThrow(HELD);
    expect(file.all()).toEqual({ b: '3' });
    release();
    expect(file.all()).toEqual({ a: '1', b: '3' });
    file.set('c', '4');
    expect(createRecordFile(path, isText).all()).toEqual({ a: '1', b: '3', c: '4' });
  });

  test('a durable one says so when it is asked, and not that it holds nothing', () => {
    const file = stored('{"a":"1"}', { durable: true });
    const release = holdFiles();
    expect(() => file.get('a')).toThrow(HELD);
    release();
    expect(file.get('a')).toBe('1');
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
