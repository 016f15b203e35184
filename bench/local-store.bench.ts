import { randomBytes, randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type DatabaseConnection, openFile } from '../main/account/stores/encrypted-database.ts';
import { type LocalStore, openStore } from '../main/account/stores/local-store.ts';
import { keepWrite, markWrite } from '../main/account/stores/outbox-writes.ts';
import { longestHold } from '../main/base/fixtures/longest-hold.fixture.ts';
import type { SessionEvent } from '../main/conversation/events/session-event.ts';
import type { Benchmark } from './benchmark.ts';

const ROUNDS = 9;
const key = randomBytes(32);

function someEvents(
  count: number,
  text = 'What was said in this meeting, sentence after sentence. '.repeat(12),
) {
  return Array.from({ length: count }, (_, index): SessionEvent => {
    const timestamp = new Date(1_767_000_000_000 + index * 1_000).toISOString();
    return { id: randomUUID(), author: 'user_1', timestamp, content: { role: 'user', parts: [{ text }] } };
  });
}

/** The engine alone, with the same table. */
function bareDatabase(database: DatabaseConnection) {
  database.exec(`
    PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL;
    CREATE TABLE events (id TEXT PRIMARY KEY, session_id TEXT, ts TEXT, json TEXT, seq INTEGER) WITHOUT ROWID;
    CREATE INDEX events_by_session ON events (session_id, ts);
  `);
  const insert = database.prepare('INSERT INTO events VALUES (?, ?, ?, ?, ?)');
  const newest = database.prepare<[string], string>(
    'SELECT json FROM events WHERE session_id = ? ORDER BY ts DESC LIMIT 200',
  );
  return {
    save: database.transaction((sessionId: string, events: SessionEvent[]) => {
      for (const [seq, event] of events.entries()) {
        insert.run(event.id, sessionId, event.timestamp, JSON.stringify(event), seq);
      }
    }),
    latest: (sessionId: string) =>
      newest
        .pluck()
        .all(sessionId)
        .map((json) => JSON.parse(json)),
    close: () => void database.close(),
  };
}

interface Stores {
  ours: LocalStore;
  bare: ReturnType<typeof bareDatabase>;
}

async function withStores<Result>(work: (stores: Stores) => Result | Promise<Result>): Promise<Result> {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-bench-'));
  const ours = openStore(join(folder, 'ours.db'), key);
  const bare = openFile(join(folder, 'bare.db'), key, bareDatabase);
  try {
    return await work({ ours, bare });
  } finally {
    ours.close();
    bare.close();
    rmSync(folder, { recursive: true });
  }
}

function milliseconds(work: () => unknown): number {
  const begun = performance.now();
  work();
  return performance.now() - begun;
}

/** The middle of several comparisons, each of two runs that follow each other. */
function ratio(ours: (round: number) => unknown, other: (round: number) => unknown): number {
  const ratios = Array.from({ length: ROUNDS }, (_, round) => {
    return milliseconds(() => ours(round)) / milliseconds(() => other(round));
  });
  return ratios.sort((one, next) => one - next)[Math.floor(ROUNDS / 2)] ?? Number.POSITIVE_INFINITY;
}

export const benchmarks: Benchmark[] = [
  {
    name: 'saving 10,000 session events, against the bare database',
    limit: 2,
    run: () =>
      withStores(({ ours, bare }) => {
        const rounds = Array.from(
          { length: ROUNDS },
          () => [someEvents(10_000), someEvents(10_000)] as const,
        );
        return ratio(
          (round) => ours.saveEvents(`s${round}`, rounds[round]?.[0] ?? [], 'mark'),
          (round) => bare.save(`s${round}`, rounds[round]?.[1] ?? []),
        );
      }),
  },
  {
    name: 'reading the latest 200 of 20,000 session events, against the bare database',
    limit: 2,
    run: () =>
      withStores(({ ours, bare }) => {
        const events = someEvents(20_000);
        ours.saveEvents('s', events, 'mark');
        bare.save('s', events);
        return ratio(
          () => ours.latestEvents('s', 200),
          () => bare.latest('s'),
        );
      }),
  },
  {
    name: 'marking a write among 1,000 pending ones, against one that is alone',
    limit: 2,
    run: () =>
      withStores(({ ours: many }) =>
        withStores(({ ours: alone }) => {
          const write = {
            kind: 'todo',
            at: new Date().toISOString(),
            body: { text: 'x'.repeat(2_000) },
          } as const;
          for (let n = 0; n < 1_000; n++) keepWrite(many, { ...write, key: `${n}` });
          keepWrite(alone, { ...write, key: '500' });
          const markOften = (store: LocalStore) => {
            for (let n = 0; n < 200; n++) markWrite(store, '500', n % 2 ? 'network' : 'unknown');
          };
          return ratio(
            () => markOften(many),
            () => markOften(alone),
          );
        }),
      ),
  },
  {
    name: 'milliseconds for which a text search over 100,000 events holds everything else up',
    limit: 50,
    run: () =>
      withStores(async ({ ours }) => {
        for (let n = 0; n < 20; n++) ours.saveEvents(`s${n}`, someEvents(5_000), 'mark');
        return longestHold(ours.sessionsWithEventsHolding('a word that nobody said'));
      }),
  },
];
