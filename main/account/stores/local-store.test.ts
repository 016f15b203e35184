/*
 * Checks the local store through its public methods alone, judging each write by the count of
 * changes it returns and by what is then read back. The tests share one variable, which gets a
 * fresh database in memory before each test and is closed after it, so nothing carries over. Only
 * the last test uses a file, since it has to close a store and open it again.
 */
import { randomBytes } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import { FORGOTTEN, type LocalStore, openStore } from './local-store.ts';

let store: LocalStore;
beforeEach(() => {
  store = openStore(':memory:', Buffer.alloc(0));
});
afterEach(() => store.close());

/**
 * An id is unique across all sessions, so using one again addresses the same event. The text
 * defaults to the id; passing another makes the stored JSON differ.
 */
const said = (id: string, timestamp: string, text = id): SessionEvent => ({
  id,
  author: 'user',
  timestamp,
  content: { parts: [{ text }] },
});
const ids = (events: Iterable<SessionEvent>) => [...events].map(({ id }) => id);

describe('records', () => {
  test('count as changed only when they are', () => {
    const rows = [
      { id: 'b', value: { n: 1 } },
      { id: 'a', value: { n: 2, none: undefined } },
    ];
    expect(store.saveRecords('todos', rows)).toBe(2);
    // JSON drops the undefined field, so both texts equal the stored ones and no row is updated.
    // The missing id deletes nothing, and the mark is written without being counted.
    expect(store.saveRecords('todos', rows, ['missing'], 'mark')).toBe(0);
    expect(store.saveRecords('todos', [{ id: 'a', value: { n: 3 } }], ['b'])).toBe(2);
    expect([...store.records('todos')]).toEqual([['a', { n: 3 }]]);
    expect(store.record('files', 'a')).toBeUndefined();
    expect(store.marks()).toEqual(new Map([['todos', 'mark']]));
  });

  test('written and removed at once are gone', () => {
    // Removals run after the writes, so one insertion and one deletion make 2.
    expect(store.saveRecords('todos', [{ id: 'a', value: 1 }], ['a'])).toBe(2);
    expect(store.record('todos', 'a')).toBeUndefined();
  });

  test('are written all or not at all', () => {
    // JSON.stringify throws on a bigint, at a point where the first record is already inserted.
    // Only the rollback of the transaction takes that one out again.
    const unwritable = { id: 'b', value: 1n };
    expect(() => store.saveRecords('todos', [{ id: 'a', value: 1 }, unwritable], [], 'mark')).toThrow();
    expect(store.records('todos').size).toBe(0);
    expect(store.marks().size).toBe(0);
  });
});

describe('events', () => {
  test('stay in the order of their first writing within one time', () => {
    store.saveEvents('s', [said('z', '2026'), said('b', '2026'), said('later', '2027')], '1');
    store.saveEvents('s', [said('a', '2026'), said('none', ''), said('z', '2026', 'changed')], '2');
    // z, b, later, a and none first got the places 1 to 5. The changed z keeps place 1, and an
    // empty time sorts before any other.
    expect(ids(store.events('s'))).toEqual(['none', 'z', 'b', 'a', 'later']);
    expect(ids(store.latestEvents('s', 3))).toEqual(['b', 'a', 'later']);
    expect(ids(store.eventsNewestFirst('s'))).toEqual(['later', 'a', 'b', 'z', 'none']);
    expect(store.marks().get('events:s')).toBe('2');
  });

  test('count as changed only when they are, and move with a changed text', () => {
    const event = said('a', '2026');
    expect(store.saveEvents('one', [event], '1')).toBe(1);
    // A removal must match the session too, and the event still belongs to 'one'. Its JSON is
    // unchanged, so the write doesn't move it either.
    expect(store.saveEvents('other', [event], '1', ['a'])).toBe(0);
    expect(ids(store.events('one'))).toEqual(['a']);
    expect(store.saveEvents('other', [said('a', '2026', 'new')], '1')).toBe(1);
    expect(ids(store.events('one'))).toEqual([]);
    expect(store.saveEvents('other', [], '2', ['a'])).toBe(1);
  });

  test('can be left half-way and written to afterwards', () => {
    store.saveEvents('s', [said('a', '1'), said('b', '2')], '1');
    // Leaving the loop ends the open read, without which the write below would be refused. The
    // nested read gets a statement of its own.
    for (const { id } of store.eventsNewestFirst('s')) {
      expect(id).toBe('b');
      expect(ids(store.latestEvents('s', 1))).toEqual(['b']);
      expect(ids(store.eventsNewestFirst('s'))).toEqual(['b', 'a']);
      break;
    }
    expect(store.saveEvents('s', [said('c', '3')], '2')).toBe(1);
  });

  test('that are long are written one by one, and short ones together', () => {
    const portions = (length: number) => {
      const events = Array.from({ length: 6 }, (_, n) => said(`${length} ${n}`, '1', 'x'.repeat(length)));
      return [...store.saveInPortions('s', events, [])].length;
    };
    expect(portions(10)).toBe(1);
    // Each long event alone exceeds the 200,000 allowed per portion, whereas six short ones count
    // about 25,000 together, mostly the 4096 added for each.
    expect(portions(300_000)).toBeGreaterThanOrEqual(6);
    expect(store.events('s')).toHaveLength(12);
  });

  test('are forgotten with or without their session', () => {
    for (const id of ['s', 't']) {
      store.saveRecords('sessions', [{ id, value: { id } }]);
      store.saveEvents(id, [said(`${id}1`, '1')], '1');
    }
    store.forgetSession('t');
    expect(store.marks().get('events:t')).toBe(FORGOTTEN);
    // Stepping through does the work: the events go first, and the mark with the last step.
    for (const id of ['s', 't']) for (const _ of store.forgetInPortions(id));
    expect([...store.records('sessions').keys()]).toEqual(['s']);
    expect([...store.events('s'), ...store.events('t')]).toEqual([]);
    expect(store.marks().size).toBe(0);
  });
});

describe('a search', () => {
  test.each([
    ['fifty%', ['percent']],
    ['a_b', ['underscore']],
    ['"so"', ['quoted']],
    ['C:\\new', ['path']],
    ['line\nbreak', ['break']],
    ['ärger', ['umlaut']],
    ['Ärger', ['umlaut']],
    ['a.b', []],
    ['nowhere', []],
  ])('for %j finds it as it was written, in capitals or not', async (text, sessions) => {
    // 'axb' would also match 'a_b' if the underscore acted as a wildcard.
    const texts = {
      percent: 'Fifty% off',
      underscore: 'A_B',
      axb: 'axb',
      quoted: 'he said "So"',
      path: 'c:\\NEW folder',
      break: 'Line\nbreak',
      umlaut: 'Viel ÄRGER',
    };
    for (const [id, words] of Object.entries(texts)) store.saveEvents(id, [said(id, '1', words)], '1');
    expect([...(await store.sessionsWithEventsHolding(text))]).toEqual(sessions);
  });

  test('lets others write to the store meanwhile', async () => {
    const long = 'x'.repeat(300_000);
    for (let n = 0; n < 20; n++) store.saveEvents(`s${n}`, [said(`e${n}`, '1', `${long} needle`)], '1');
    const search = store.sessionsWithEventsHolding('NEEDLE');
    // The first slice was read before the search first paused, so e0 was already found with its
    // old text.
    store.saveEvents('s0', [said('e0', '1', 'nothing')], '2');
    const found = await search;
    expect(found.size).toBe(20);
  });
});

test('a store keeps what it holds from one opening to the next', () => {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-store-'));
  const path = join(folder, 'store.db');
  const key = randomBytes(32);
  const first = openStore(path, key);
  first.saveEvents('s', [said('b', '1')], '1');
  first.close();
  const second = openStore(path, key);
  // A new store continues from the highest place in the file. Without that, 'a' could sort before
  // 'b'.
  second.saveEvents('s', [said('a', '1')], '2');
  expect(ids(second.events('s'))).toEqual(['b', 'a']);
  second.close();
  rmSync(folder, { recursive: true });
});
