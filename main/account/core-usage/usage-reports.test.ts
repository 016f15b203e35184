/*
 * Runs the outbox and the usage reports on real files in a temporary folder, with an in-memory
 * store as the mirror. Each `start` stands for one run of the program and `end` closes its files,
 * so a second `start` finds what the first left behind. The tests follow reports from the outbox,
 * from a sign-in without a known user and from the mirror into the account's store, and check that
 * none is doubled or given to someone else. The last one damages a file.
 */
import { randomBytes, randomUUID } from 'node:crypto';
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { SessionOwner } from '../sign-in/auth-state.ts';
import { type LocalStore, openStore } from '../stores/local-store.ts';
import { createOutbox } from '../stores/outbox.ts';
import { keepWrite, pendingWrites } from '../stores/outbox-writes.ts';
import { CORE_USAGE_EVENTS } from './drain.ts';
import { lossCounterOf } from './loss-counter.ts';
import {
  CORE_RESULT_DELIVERIES,
  pendingDeliveries,
  type ResultDeliveryIntent,
  retainResultDeliveries,
} from './result-deliveries.ts';
import { createUsageReports } from './usage-reports.ts';

/**
 * Shared by all starts, so that a later one can read the files of an earlier one.
 */
const key = randomBytes(32);
let folder: string;
let mirror: LocalStore;
let signedIn: SessionOwner;
// `ids` is declared further down, which works because the hook runs only after the whole module
// has been evaluated.
beforeEach(() => {
  ids = 0;
  folder = mkdtempSync(join(tmpdir(), 'noriva-reports-'));
  mirror = openStore(':memory:', Buffer.alloc(0));
  signedIn = { sessionId: 'session', userId: 'user' };
  vi.spyOn(console, 'error').mockReturnValue();
});
afterEach(() => {
  mirror.close();
  rmSync(folder, { recursive: true, force: true });
});

function start(localData = async () => mirror) {
  const place = {
    environment: 'dev' as const,
    // Reads the variable at each call, so a test can change who is signed in while a run is going
    // on.
    owner: async () => signedIn,
    localData,
    key: () => key,
  };
  const outbox = createOutbox({ ...place, dir: join(folder, 'outbox') });
  const reports = createUsageReports({ ...place, dir: join(folder, 'reports'), outbox: outbox.open });
  const end = () => {
    outbox.close();
    reports.close();
  };
  return { outbox, reports, end };
}

let ids = 0;
/** The same ones in each run: by them the file is laid out, and damage of it hits the same rows. */
const nextId = () => `00000000-0000-4000-8000-${String(++ids).padStart(12, '0')}`;

/**
 * Each arrival takes four new ids, so no two describe the same result and each gets a delivery key
 * of its own.
 */
const arrival = (account = 'user'): ResultDeliveryIntent => ({
  account,
  queuedAt: 1,
  event: {
    kind: 'result_delivery',
    phase: 'received',
    eventId: nextId(),
    resultKind: 'answer',
    resultId: nextId(),
    resultVersion: nextId(),
    contentState: 'snapshot',
    platform: 'macos',
    clockId: nextId(),
    occurredAtMs: 1,
    monotonicMs: 1,
  },
});
const arrivals = (count: number) => Array.from({ length: count }, () => arrival());
/**
 * All arrivals are queued at 1, so their age gives no order between them, and the tests sort both
 * sides before comparing.
 */
const waiting = (store: LocalStore) => pendingDeliveries(store).map(([, { event }]) => event.eventId);
const idsOf = (intents: ResultDeliveryIntent[]) => intents.map(({ event }) => event.eventId);

test('an earlier version’s reports come along from the outbox, each once, also when the process ends meanwhile', async () => {
  const known = arrivals(500);
  const counter = { counterId: randomUUID(), total: 3 };
  const earlier = start();
  const outbox = await earlier.outbox.open();
  keepWrite(outbox, { kind: 'todo', key: 'a', at: '2026', body: {} });
  retainResultDeliveries(outbox, known);
  outbox.saveRecords(CORE_RESULT_DELIVERIES, [], [], JSON.stringify(counter));
  outbox.saveRecords(CORE_USAGE_EVENTS, [{ id: 'seen', value: { event: { eventId: 'seen' }, queuedAt: 1 } }]);

  // What came over stays behind as well once the disk is full.
  const remove = vi.spyOn(outbox, 'saveRecords').mockImplementationOnce(() => 0);
  // The first call to the outbox claims success but removes nothing, and each later one throws. So
  // the move breaks off partway, with reports present in both stores.
  remove.mockImplementation(() => {
    throw new Error('full');
  });
  // Opening succeeds all the same, with only a part moved.
  expect(waiting(await earlier.reports.open()).length).toBeLessThan(500);
  remove.mockRestore();
  earlier.end();

  const next = start();
  const reports = await next.reports.open();
  expect(waiting(reports).sort()).toEqual(idsOf(known).sort());
  // The reports that were already copied in the first run must not be kept a second time as
  // replays.
  expect(reports.records(CORE_RESULT_DELIVERIES).size).toBe(500);
  expect([...reports.records(CORE_USAGE_EVENTS).keys()]).toEqual(['seen']);
  expect(lossCounterOf(reports, CORE_RESULT_DELIVERIES)).toEqual(counter);
  const writes = await next.outbox.open();
  expect(writes.records(CORE_RESULT_DELIVERIES).size + writes.records(CORE_USAGE_EVENTS).size).toBe(0);
  // Only reports move: the write that waits for the back end stays in the outbox.
  expect(pendingWrites(writes, 'todo')).toHaveLength(1);
  next.end();
});

test('the reports of whoever signs in meanwhile stay theirs', async () => {
  const theirs = arrivals(3);
  const before = start();
  retainResultDeliveries(await before.outbox.open(), theirs);
  before.end();

  signedIn = { sessionId: 'first', userId: 'first' };
  // The sign-in changes at the moment the local data is asked for, in the middle of an opening and
  // not between two calls.
  const { outbox, reports, end } = start(async () => {
    signedIn = { sessionId: 'session', userId: 'user' };
    return mirror;
  });
  expect(waiting(await reports.open())).toEqual([]);
  // The outbox now belongs to `user` again and must still hold all three.
  expect(waiting(await outbox.open()).sort()).toEqual(idsOf(theirs).sort());
  end();
});

test('what was observed before the account was known goes to the account, also out of a mirror that is discarded', async () => {
  signedIn = { sessionId: 'session' };
  // An intent that is saved before the user is known carries the sign-in's key as its account. The
  // first arrival goes straight into a store, where its account isn't read.
  const [first, kept, discarded] = [arrival(), arrival('session:session'), arrival('session:session')];
  const { reports, end } = start();
  retainResultDeliveries(await reports.open(), [first]);
  mirror.saveRecords('sessions', [], [], undefined, [kept]);

  signedIn = { sessionId: 'session', userId: 'user' };
  expect(waiting(await reports.open()).sort()).toEqual(idsOf([first, kept]).sort());
  mirror.saveRecords('sessions', [], [], undefined, [discarded]);
  // Takes over the intent that was saved after the last opening, as must happen before a mirror is
  // discarded.
  reports.retainResultDeliveryIntents(mirror);
  expect(waiting(await reports.open())).toHaveLength(3);
  // The store from before the user was known must not remain beside the account's own.
  expect(readdirSync(join(folder, 'reports')).filter((name) => name.endsWith('.db'))).toHaveLength(1);
  end();
});

test('a damaged file gives up what it has no more, and takes new reports', async () => {
  const first = start();
  retainResultDeliveries(await first.reports.open(), arrivals(500));
  first.end();
  const [name = ''] = readdirSync(join(folder, 'reports'));
  const path = join(folder, 'reports', name);
  const whole = readFileSync(path);
  // The start of a 4096-byte block near the middle. In a file of 41 blocks, 20.5 is rounded down
  // to 20, which gives byte 81,920.
  const middle = 4096 * Math.floor(whole.length / 4096 / 2);
  writeFileSync(path, whole.fill(randomBytes(4096), middle, middle + 4096));

  const { reports, end } = start();
  const damaged = await reports.open();
  // The damage shows when the records are read, not when the file is opened. The next `open` has
  // to give a store that works.
  expect(() => damaged.records(CORE_RESULT_DELIVERIES)).toThrow();
  const store = await reports.open();
  const late = arrival();
  retainResultDeliveries(store, [late]);
  expect(waiting(store)).toContain(late.event.eventId);
  // One block is lost, so a good part of the 500 must survive: an empty new file would not be
  // enough.
  expect(waiting(store).length).toBeGreaterThan(100);
  end();
});
