/*
 * Runs the store on real SQLite databases, in memory and in a scratch file. The tests count
 * written rows, reopen the encrypted file as a restart would, and offer a schema that is too new.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3-multiple-ciphers';
import { expect, test } from 'vitest';
import { scratchFolder } from '../../base/fixtures/scratch-folder.fixture.ts';
import { createMeetingLines, openMeetingLines } from './meeting-lines.ts';

const lines = (...ids: string[]) =>
  ids.map((id) => ({ id, who: 'You', text: `secret ${id}`, startMs: 0, endMs: 1 }));

test('only what changed is written, and only a change breaks the seal', () => {
  const database = new Database(':memory:');
  const store = createMeetingLines(database);
  function written(...ids: string[]) {
    const changes = () => Number(database.prepare('SELECT total_changes()').pluck().get());
    const before = changes();
    store.save('m', lines(...ids));
    expect(store.all('m')).toEqual(lines(...ids));
    return changes() - before;
  }
  // The fourth save moves c from position 2 to 1 and removes b, which makes two changes. The
  // second passes new objects with the same content and writes nothing.
  expect([
    written('a', 'b'),
    written('a', 'b'),
    written('a', 'b', 'c'),
    written('a', 'c'),
    written('d', 'c'),
  ]).toEqual([2, 0, 1, 2, 2]);
  store.seal('m', lines('d', 'c'));
  written('d', 'c');
  expect(store.sealed('m')).toBe(true);
  written('d');
  expect(store.sealed('m')).toBe(false);
});

test('lines are there after a restart, and nowhere in the clear', () => {
  const path = join(scratchFolder(), 'lines.db');
  const open = () => openMeetingLines(path, Buffer.alloc(32, 1));
  const first = open();
  first.seal('m', lines('a', 'b', 'c'));
  // An empty list has no rows, only a seal, and keepOnly must still find that meeting.
  first.seal('empty', []);
  first.close();
  expect(readFileSync(path).includes('secret')).toBe(false);

  const store = open();
  store.keepOnly(new Set(['m']));
  // The reopened store has no list in memory, so it must recognise these lines by their stored
  // JSON to leave the seal whole.
  store.save('m', lines('a', 'b', 'c'));
  expect([store.sealed('m'), store.sealed('empty')]).toEqual([true, false]);
  expect(store.newest('m', 2)).toEqual({ lines: lines('b', 'c'), total: 3 });
  store.close();
});

test('a file of a newer version is left alone', () => {
  const database = new Database(':memory:');
  // One migration step makes the known schema 1, so 2 counts as newer.
  database.pragma('user_version = 2');
  expect(() => createMeetingLines(database)).toThrow('The meeting lines are from a newer Noriva (schema 2).');
});
