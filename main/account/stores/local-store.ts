/**
 * The one way into an encrypted database of records: JSON values by kind and id, marks (a text for each key, such
 * as how far a sync came), and the events of sessions in the order in which they happened. The mirror of the back
 * end and the outbox are each such a store.
 */
import Database from 'better-sqlite3-multiple-ciphers';
import { turnOfOthers } from '../../base/turn-of-others.ts';
import { compareTexts } from '../../base/values/text.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import {
  CORE_RESULT_DELIVERIES,
  CORE_RESULT_DELIVERY_INTENTS,
  type ResultDeliveryIntent,
} from '../core-usage/result-deliveries.ts';
import {
  type DatabaseConnection,
  isUnreadable,
  keyText,
  openEncrypted,
  readableRows,
  requireWhole,
} from './encrypted-database.ts';

export interface StoredValue {
  id: string;
  value: unknown;
}

/** All but the search are done when they return, and those that write are whole or not at all. */
export interface LocalStore {
  /** Every value of a kind by its id, in the order of the ids. */
  records: (kind: string) => Map<string, unknown>;
  /** The next of them behind an id, for those who read many and let others work in between. */
  recordsAfter: (kind: string, id: string, limit: number) => StoredValue[];
  record: (kind: string, id: string) => unknown;
  /** Of the outbox's writes those that change a to-do. */
  writesOfTodo: (todoId: string) => unknown[];
  /** Of the result deliveries those that are pending, or all others, if queued before a time. Oldest first. */
  deliveries: (which: 'pending' | 'settled', before: number) => StoredValue[];
  marks: () => Map<string, string>;
  /**
   * Writes and then removes records of one kind, and answers how many really changed. `since` becomes the kind's
   * mark. The intents tell that the results among these records have reached this computer.
   */
  saveRecords: (
    kind: string,
    upserts: readonly StoredValue[],
    removed?: readonly string[],
    since?: string,
    deliveryIntents?: readonly ResultDeliveryIntent[],
  ) => number;
  /** The same for events of one session, with how far its events are known now. */
  saveEvents: (
    sessionId: string,
    events: readonly SessionEvent[],
    since: string,
    removed?: readonly string[],
    deliveryIntents?: readonly ResultDeliveryIntent[],
  ) => number;
  /**
   * Writes and removes very many events, a portion for each step of the caller. Until `saveEvents` gives their log a new
   * mark, it keeps the one that it had, from which the rest comes again. It has none once events are removed: whatever
   * ends the application before, nobody takes a part for the whole.
   */
  saveInPortions: (
    sessionId: string,
    events: readonly SessionEvent[],
    removed: readonly string[],
  ) => Iterable<void>;
  /** Oldest first. */
  events: (sessionId: string) => SessionEvent[];
  /** The same, read as the caller goes on. Each portion is as the log was at its reading. */
  eventPortions: (sessionId: string) => Iterable<SessionEvent[]>;
  /** The newest of them, oldest first. */
  latestEvents: (sessionId: string, limit: number) => SessionEvent[];
  /** Read as the caller goes on. Nothing can be written to the store before the caller finishes or leaves. */
  eventsNewestFirst: (sessionId: string) => Iterable<SessionEvent>;
  /**
   * The sessions in which a text occurs, in capitals or not. Reads for a while, and lets others work meanwhile.
   */
  sessionsWithEventsHolding: (text: string) => Promise<Set<string>>;
  saveMark: (key: string, text: string) => void;
  /** Removes a session. Its log is `FORGOTTEN`. */
  forgetSession: (sessionId: string) => void;
  /** Removes all events of a log, a portion for each step of the caller. Until the last its mark is `FORGOTTEN`. */
  forgetInPortions: (sessionId: string) => Iterable<void>;
  /** Hands all that it holds to the file of another store, which takes its place. */
  moveTo: (path: string, key: Buffer) => void;
  /** Another has taken its place, or has to, since a part of the file can't be read any more. */
  isOver: () => boolean;
  close: () => void;
}

/** Now and then a write also carries the log of all writes into the file: a quarter as much at a time as usual. */
const SCHEMA = `
  PRAGMA journal_mode = WAL;
  PRAGMA synchronous = NORMAL;
  PRAGMA wal_autocheckpoint = 250;
  CREATE TABLE IF NOT EXISTS records (
    kind TEXT NOT NULL, id TEXT NOT NULL, json TEXT NOT NULL, PRIMARY KEY (kind, id)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS marks (kind TEXT PRIMARY KEY, since TEXT NOT NULL) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS events (
    id TEXT PRIMARY KEY, session_id TEXT NOT NULL, ts TEXT NOT NULL, json TEXT NOT NULL, seq INTEGER
  ) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS events_by_session ON events (session_id, ts);
  CREATE INDEX IF NOT EXISTS events_by_seq ON events (seq);
  CREATE INDEX IF NOT EXISTS deliveries_by_age ON records (json ->> 'state' IS 'pending', json ->> 'queuedAt')
    WHERE kind = '${CORE_RESULT_DELIVERIES}';
`;

/** Bytes read between two pauses: a few milliseconds' work. */
const READ_AT_ONCE = 1_000_000;
/** Events of one log lie all over a large file, each on another page. */
const PAGE = 4096;
/** Less than is read at once: each event also has its places in two indexes, and all goes through the log of writes. */
const WRITTEN_AT_ONCE = 200_000;
/** The mark of a log that isn't held, and whose events are still to be removed. */
export const FORGOTTEN = '';

export function openStore(path: string, key: Buffer): LocalStore {
  return path === ':memory:' ? createStore(new Database(path)) : openEncrypted(path, key, createStore);
}

/**
 * For the outbox, whose writes are nowhere else. The whole file is looked through as it opens, and what still reads of
 * a damaged one is carried over into the new one. An index with every column is a second copy of the writes, in pages
 * of its own: one damaged page, unless it is the first, costs none of them.
 */
export function openSafeStore(path: string, key: Buffer): LocalStore {
  const init = (database: DatabaseConnection) => {
    requireWhole(database);
    const store = createStore(database);
    try {
      database.exec(SECOND_COPY);
    } catch {
      // A full disk has no room for it. The next start tries again.
    }
    return store;
  };
  return openEncrypted(path, key, init, rescue);
}

const SECOND_COPY = `
  CREATE INDEX IF NOT EXISTS second_copy ON records (kind, id, json) WHERE kind = 'writes';
  CREATE INDEX IF NOT EXISTS writes_by_todo ON records (json ->> '$.body.todoId') WHERE kind = 'writes';
`;
const COPIES = ['records', "records INDEXED BY second_copy WHERE kind = 'writes'"];

/** Reads each copy from both ends. */
function rescue(from: DatabaseConnection, into: LocalStore): void {
  const kinds = new Map<string, Map<string, unknown>>();
  const ways = COPIES.flatMap((copy) => [
    `SELECT kind, id, json FROM ${copy} ORDER BY kind, id`,
    `SELECT kind, id, json FROM ${copy} ORDER BY kind DESC, id DESC`,
  ]);
  for (const { kind, id, json } of readableRows<{ kind: string; id: string; json: string }>(from, ways)) {
    const values = kinds.get(kind) ?? new Map();
    kinds.set(kind, values.set(id, JSON.parse(json)));
  }
  for (const [kind, values] of kinds) {
    const held = into.records(kind);
    const rescued = Array.from(values, ([id, value]) => ({ id, value })).filter(({ id }) => !held.has(id));
    into.saveRecords(kind, rescued);
  }
}

export function eventsMark(sessionId: string): string {
  return `events:${sessionId}`;
}

export function createStore(database: DatabaseConnection): LocalStore {
  database.exec(SCHEMA);
  database.function('holds_in_any_case', (json, text) =>
    Number(String(json).toLowerCase().includes(String(text))),
  );
  const sql = prepareStatements(database);
  let lastSeq: number | undefined;

  /** Events of the same time keep the order of their first writing. */
  function nextSeq(): number {
    lastSeq = (lastSeq ?? sql.lastSeq.get() ?? 0) + 1;
    return lastSeq;
  }

  function keepIntents(intents: readonly ResultDeliveryIntent[]): void {
    for (const intent of intents) {
      sql.addRecord.run(CORE_RESULT_DELIVERY_INTENTS, intent.event.eventId, JSON.stringify(intent));
    }
  }

  const saveRecords: LocalStore['saveRecords'] = (
    kind,
    upserts,
    removed = [],
    since,
    deliveryIntents = [],
  ) => {
    let changed = 0;
    for (const { id, value } of upserts)
      changed += sql.saveRecord.run(kind, id, JSON.stringify(value)).changes;
    for (const id of removed) changed += sql.removeRecord.run(kind, id).changes;
    if (since !== undefined) sql.saveMark.run(kind, since);
    keepIntents(deliveryIntents);
    return changed;
  };

  const saveEvents: LocalStore['saveEvents'] = (
    sessionId,
    events,
    since,
    removed = [],
    deliveryIntents = [],
  ) => {
    let changed = 0;
    for (const id of removed) changed += sql.removeEvent.run(id, sessionId).changes;
    for (const event of events) changed += writingOf(sessionId, event)();
    sql.saveMark.run(eventsMark(sessionId), since);
    keepIntents(deliveryIntents);
    return changed;
  };

  /** By all writes so far. */
  let written = 0;

  /** Takes the event's place now, to be written then. */
  function writingOf(sessionId: string, event: SessionEvent): () => number {
    const seq = nextSeq();
    return () => {
      const json = JSON.stringify(event);
      written += json.length;
      return sql.saveEvent.run(event.id, sessionId, event.timestamp ?? '', json, seq).changes;
    };
  }

  function forgetEvents(sessionId: string): void {
    sql.saveMark.run(eventsMark(sessionId), FORGOTTEN);
  }

  function forgetSession(sessionId: string): void {
    sql.removeRecord.run('sessions', sessionId);
    forgetEvents(sessionId);
  }

  let isOver = false;

  /** What fails further in than the first pages, which alone are read as a file opens. */
  function noted(failure: unknown): unknown {
    isOver ||= isUnreadable(failure);
    return failure;
  }

  function noting<Args extends unknown[], Result>(
    work: (...args: Args) => Result,
  ): (...args: Args) => Result {
    return (...args) => {
      try {
        return work(...args);
      } catch (failure) {
        throw noted(failure);
      }
    };
  }

  const idsOfLog = noting((sessionId: string) => sql.eventIds.all(sessionId));
  const removeMark = noting((key: string) => sql.removeMark.run(key));
  const nextSlice = noting(searchSlice);
  const nextEvents = noting(eventsBehind);
  const writeSome = noting(
    database.transaction((writes: Iterable<() => unknown>) => {
      const end = written + WRITTEN_AT_ONCE;
      for (const write of writes) {
        write();
        written += PAGE;
        if (written > end) return true;
      }
      return false;
    }),
  );

  function* inPortions(writes: readonly (() => unknown)[]): Iterable<void> {
    const left = writes.values();
    while (writeSome(left)) yield;
    yield;
  }

  function* eventPortions(sessionId: string): Iterable<SessionEvent[]> {
    let place: EventPlace | undefined = { ts: '', seq: -1, id: '' };
    while (place) {
      const events: SessionEvent[] = [];
      place = nextEvents(sql.eventsBehind.iterate({ sessionId, ...place }), events);
      yield events;
    }
  }

  return {
    isOver: () => isOver,
    records: noting((kind) => new Map(sql.records.all(kind).map(({ id, json }) => [id, JSON.parse(json)]))),
    recordsAfter: noting((kind, after, limit) =>
      sql.recordsAfter.all(kind, after, limit).map(([id, json]) => ({ id, value: JSON.parse(json) })),
    ),
    record: noting((kind, id) => {
      const json = sql.record.get(kind, id);
      return json === undefined ? undefined : JSON.parse(json);
    }),
    writesOfTodo: noting((todoId) => sql.writesOfTodo.all(todoId).map((json) => JSON.parse(json))),
    deliveries: noting((which, before) =>
      sql.deliveries
        .all(Number(which === 'pending'), before)
        .map(({ id, json }) => ({ id, value: JSON.parse(json) })),
    ),
    marks: noting(() => new Map(sql.marks.all().map(({ kind, since }) => [kind, since]))),
    saveMark: noting((key, text) => void sql.saveMark.run(key, text)),
    saveRecords: noting(database.transaction(saveRecords)),
    saveEvents: noting(database.transaction(saveEvents)),
    *saveInPortions(sessionId, events, removed) {
      const writings = new Map(events.map((event) => [event.id, writingOf(sessionId, event)]));
      // In the store's own order each write touches a few pages of the file, and not one for every row.
      const inOrder = [...writings].sort(([one], [other]) => compareTexts(one, other));
      const removals = removed.map((id) => () => sql.removeEvent.run(id, sessionId));
      if (removals.length > 0) removals.unshift(() => sql.removeMark.run(eventsMark(sessionId)));
      const writes = [...removals, ...inOrder.map(([, write]) => write)];
      yield* inPortions(writes);
    },
    *forgetInPortions(sessionId) {
      // More may be written meanwhile.
      for (let ids = idsOfLog(sessionId); ids.length > 0; ids = idsOfLog(sessionId)) {
        const removals = ids.map((id) => () => sql.removeEvent.run(id, sessionId));
        const writes = [() => forgetEvents(sessionId), ...removals];
        yield* inPortions(writes);
      }
      removeMark(eventsMark(sessionId));
    },
    events: (sessionId) => [...eventPortions(sessionId)].flat(),
    eventPortions,
    latestEvents: noting((sessionId, limit) =>
      sql.latestEvents
        .all(sessionId, limit)
        .map((json) => JSON.parse(json))
        .reverse(),
    ),
    *eventsNewestFirst(sessionId) {
      // A statement that is being read can do nothing else: a second reader gets one of its own.
      const newest = sql.newestEvents.busy ? newestEventsOf(database) : sql.newestEvents;
      try {
        for (const json of newest.iterate(sessionId, EVERY)) yield JSON.parse(json);
      } catch (failure) {
        throw noted(failure);
      }
    },
    async sessionsWithEventsHolding(text) {
      const found = new Set<string>();
      const stored = JSON.stringify(text).slice(1, -1).toLowerCase();
      const [search, pattern] = isAscii(stored)
        ? [sql.search, likePattern(stored)]
        : [sql.searchAnyScript, stored];
      let next: string | undefined = '';
      while (next !== undefined) {
        next = nextSlice(search.iterate(pattern, next), found);
        await turnOfOthers();
      }
      return found;
    },
    forgetSession: noting(database.transaction(forgetSession)),
    moveTo(path, key) {
      database.prepare('ATTACH DATABASE ? AS other KEY ?').run(path, keyText(key));
      try {
        database.transaction(() => {
          // Whatever was read since says also what is gone by now. A log without a mark is a part of one.
          database.exec(`DELETE FROM main.events WHERE '${eventsMark('')}' || session_id NOT IN (SELECT kind FROM main.marks);
            DELETE FROM other.records WHERE kind IN (SELECT kind FROM main.marks);
            DELETE FROM other.events WHERE '${eventsMark('')}' || session_id IN (SELECT kind FROM main.marks)`);
          for (const table of ['records', 'marks', 'events'])
            database.exec(`INSERT OR REPLACE INTO other.${table} SELECT * FROM main.${table}`);
        })();
      } finally {
        database.exec('DETACH DATABASE other');
      }
      isOver = true;
    },
    close: () => void database.close(),
  };
}

/** As a limit, SQLite takes a negative number for none. */
const EVERY = -1;

/** A write that changes nothing counts as none: readers are told only of what is new. */
function prepareStatements(database: DatabaseConnection) {
  return {
    records: database.prepare<[kind: string], { id: string; json: string }>(
      'SELECT id, json FROM records WHERE kind = ? ORDER BY id',
    ),
    recordsAfter: database
      .prepare<[kind: string, id: string, limit: number], [id: string, json: string]>(
        'SELECT id, json FROM records WHERE kind = ? AND id > ? ORDER BY id LIMIT ?',
      )
      .raw(),
    record: database
      .prepare<[kind: string, id: string], string>('SELECT json FROM records WHERE kind = ? AND id = ?')
      .pluck(),
    // Thousands may wait after a long time offline, or as many are ticked off at once.
    writesOfTodo: database
      .prepare<[todoId: string], string>(
        "SELECT json FROM records WHERE kind = 'writes' AND json ->> '$.body.todoId' = ?",
      )
      .pluck(),
    // Thousands are settled and kept for months, and every half minute asks for those that are not.
    deliveries: database.prepare<[isPending: number, before: number], { id: string; json: string }>(
      `SELECT id, json FROM records
       WHERE kind = '${CORE_RESULT_DELIVERIES}' AND (json ->> 'state' IS 'pending') = ? AND json ->> 'queuedAt' < ?
       ORDER BY json ->> 'queuedAt'`,
    ),
    saveRecord: database.prepare<[kind: string, id: string, json: string]>(
      `INSERT INTO records (kind, id, json) VALUES (?, ?, ?)
       ON CONFLICT (kind, id) DO UPDATE SET json = excluded.json WHERE json <> excluded.json`,
    ),
    addRecord: database.prepare<[kind: string, id: string, json: string]>(
      'INSERT INTO records (kind, id, json) VALUES (?, ?, ?) ON CONFLICT DO NOTHING',
    ),
    removeRecord: database.prepare<[kind: string, id: string]>(
      'DELETE FROM records WHERE kind = ? AND id = ?',
    ),
    marks: database.prepare<[], { kind: string; since: string }>('SELECT kind, since FROM marks'),
    saveMark: database.prepare<[key: string, text: string]>(
      'INSERT OR REPLACE INTO marks (kind, since) VALUES (?, ?)',
    ),
    removeMark: database.prepare<[key: string]>('DELETE FROM marks WHERE kind = ?'),
    // The first condition says nothing new, but finds the place by the index.
    eventsBehind: database.prepare<[EventPlace & { sessionId: string }], EventPlace & { json: string }>(
      `SELECT json, ts, ifnull(seq, 0) AS seq, id FROM events
       WHERE session_id = :sessionId AND ts >= :ts AND (ts, ifnull(seq, 0), id) > (:ts, :seq, :id)
       ORDER BY ts, seq, id`,
    ),
    latestEvents: newestEventsOf(database),
    newestEvents: newestEventsOf(database),
    search: database.prepare<[pattern: string, from: string], SearchedEvent>(
      `SELECT id, session_id AS sessionId, octet_length(json) AS size, json LIKE ? ESCAPE '\\' AS isHit
       FROM events WHERE id > ? ORDER BY id`,
    ),
    searchAnyScript: database.prepare<[text: string, from: string], SearchedEvent>(
      `SELECT id, session_id AS sessionId, octet_length(json) AS size, holds_in_any_case(json, ?) AS isHit
       FROM events WHERE id > ? ORDER BY id`,
    ),
    lastSeq: database.prepare<[], number | null>('SELECT max(seq) FROM events').pluck(),
    saveEvent: database.prepare<[id: string, sessionId: string, time: string, json: string, seq: number]>(
      `INSERT INTO events (id, session_id, ts, json, seq) VALUES (?, ?, ?, ?, ?)
       ON CONFLICT (id) DO UPDATE SET session_id = excluded.session_id, ts = excluded.ts, json = excluded.json
       WHERE json <> excluded.json`,
    ),
    removeEvent: database.prepare<[id: string, sessionId: string]>(
      'DELETE FROM events WHERE id = ? AND session_id = ?',
    ),
    // In the store's own order, as they are written.
    eventIds: database
      .prepare<[sessionId: string], string>('SELECT id FROM events WHERE session_id = ? ORDER BY id')
      .pluck(),
  };
}

interface SearchedEvent {
  id: string;
  sessionId: string;
  size: number;
  isHit: 0 | 1;
}

/** Where an event stands in its log. */
interface EventPlace {
  ts: string;
  seq: number;
  id: string;
}

/** Reads a part of a log. Answers with the place behind which the next part begins, when there may be one. */
function eventsBehind(rows: Iterable<EventPlace & { json: string }>, events: SessionEvent[]) {
  let read = 0;
  for (const { json, ...place } of rows) {
    events.push(JSON.parse(json));
    read += json.length + PAGE;
    if (read > READ_AT_ONCE) return place;
  }
}

/** SQLite's own comparison is the faster one, but knows the capitals of A to Z only. */
function isAscii(text: string): boolean {
  return /^\p{ASCII}*$/u.test(text);
}

function likePattern(stored: string): string {
  return `%${stored.replace(/[\\%_]/g, '\\$&')}%`;
}

/** Searches a part of the events. Answers with the id after which the next part begins, when there is one. */
function searchSlice(events: Iterable<SearchedEvent>, found: Set<string>): string | undefined {
  let read = 0;
  for (const { id, sessionId, size, isHit } of events) {
    if (isHit) found.add(sessionId);
    read += size;
    if (read > READ_AT_ONCE) return id;
  }
}

function newestEventsOf(database: DatabaseConnection) {
  return database
    .prepare<[sessionId: string, limit: number], string>(
      'SELECT json FROM events WHERE session_id = ? ORDER BY ts DESC, seq DESC, id DESC LIMIT ?',
    )
    .pluck();
}
