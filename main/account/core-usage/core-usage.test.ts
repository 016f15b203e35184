/*
 * Drives the core usage service from a page's report through the local queue to the batches sent,
 * with stubs for the network, the page checks and the clock, and with stores opened afresh for
 * each test. The stubs read the shared variables at each call, so a test changes the sign-in,
 * focus, answer or store by assigning to them. A drain counts as over once the next one is
 * scheduled 30 seconds ahead. Outcomes are read from the stores, from `batches` for what was sent
 * and from `failures` for what was reported.
 */
import { randomUUID } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createHandClock, type HandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { untraced } from '../../base/trace.ts';
import type { SessionOwner } from '../sign-in/auth-state.ts';
import { StaleSessionError } from '../sign-in/sign-in-errors.ts';
import { type LocalStore, openStore } from '../stores/local-store.ts';
import { adoptCoreUsage } from './adoption.ts';
import { type CoreUsage, createCoreUsage } from './core-usage.ts';
import { CORE_USAGE_EVENTS, CORE_USAGE_REJECTED } from './drain.ts';
import type { CoreUsageLease } from './page-records.ts';
import {
  CORE_RESULT_DELIVERIES,
  CORE_RESULT_DELIVERY_INTENTS,
  type ResultIdentity,
} from './result-deliveries.ts';

const DAY = 24 * 60 * 60 * 1000;
/**
 * The one page that `senderExists` accepts; any other number is refused.
 */
const PAGE = 1;

interface Sent {
  kind: string;
  eventId: string;
  [field: string]: unknown;
}

let clock: HandClock;
let reports: LocalStore;
let mirror: LocalStore;
let generation: number;
let signedIn: SessionOwner | undefined;
let isFocused: boolean;
/**
 * Operation names given to `report`. A failure that belongs to an ended sign-in adds nothing here,
 * since the service treats it as cancelled.
 */
let failures: string[];
/**
 * Filled before the answer is given, so a batch that is then refused counts as well.
 */
let batches: Sent[][];
/** Answers a batch; takes everything unless a test says otherwise. */
let answer: (ids: string[]) => Promise<{ acceptedEventIds: string[]; rejectedEventIds: string[] }>;
let usage: CoreUsage;

beforeEach(() => {
  clock = createHandClock();
  reports = openStore(':memory:', Buffer.alloc(0));
  mirror = openStore(':memory:', Buffer.alloc(0));
  generation = 1;
  signedIn = { sessionId: 'session', userId: 'user' };
  isFocused = true;
  failures = [];
  batches = [];
  answer = async (acceptedEventIds) => ({ acceptedEventIds, rejectedEventIds: [] });
  vi.spyOn(console, 'warn').mockReturnValue();
  usage = createCoreUsage({
    api: {
      recordingTimeline: async (events, clockProbe) => {
        // A probe uses the same operation as events but carries none, so it is answered apart and
        // leaves `batches` alone.
        if (clockProbe) {
          const receipt = { probeId: clockProbe.probeId, serverAtMs: clock.now() };
          return { acceptedEventIds: [], rejectedEventIds: [], clockProbe: receipt };
        }
        const batch = events.map((event): Sent => ({ kind: '', eventId: '', ...event }));
        batches.push(batch);
        return answer(batch.map(({ eventId }) => eventId));
      },
    },
    trace: untraced,
    report: (operation) => failures.push(operation),
    platform: 'macos',
    generation: () => generation,
    owner: async () => signedIn,
    reports: { open: async () => reports, opened: () => reports },
    senderExists: (page) => page === PAGE,
    focused: () => isFocused,
    now: clock.now,
    monotonic: clock.now,
    schedule: clock.schedule,
  });
});
afterEach(() => {
  // Goes first, so that no timer is left to start a drain on a closed store.
  usage.close();
  reports.close();
  mirror.close();
  vi.restoreAllMocks();
});

/**
 * A valid observation that needs no focus. Its ids are new each time, and `more` comes last so
 * that it can override any field.
 */
const link = (more: object = {}) => ({
  kind: 'link',
  eventId: randomUUID(),
  clockId: randomUUID(),
  occurredAtMs: 1,
  monotonicMs: 1,
  inputId: randomUUID(),
  relatedInputId: randomUUID(),
  ...more,
});

async function lease(): Promise<CoreUsageLease> {
  const current = await usage.context(PAGE);
  if (!current) throw new Error('Nobody is signed in.');
  return current;
}

/** Runs one drain to its end. */
async function drained() {
  // The service sets its timer only when a drain has ended, which is what the poll waits for.
  // Closing then cancels that timer, so the next drain starts when the test says so. A timer that
  // already waits at that distance meets the poll at once.
  usage.resume();
  await expect.poll(() => clock.untilNext(), { interval: 1 }).toBe(30_000);
  usage.close();
}

/** Puts observations into the queue, one for each age in days. */
function queue(ages: number[]) {
  // Written straight to the store, past the lease check and without starting a drain, so a test
  // can set ages that `append` would not give.
  const rows = ages.map((age) => {
    const event = link();
    return { id: event.eventId, value: { event, queuedAt: clock.now() - age * DAY } };
  });
  reports.saveRecords(CORE_USAGE_EVENTS, rows);
  return rows.map(({ id }) => id);
}

const identity = (): ResultIdentity => ({
  resultKind: 'answer',
  resultId: randomUUID(),
  resultVersion: randomUUID(),
  contentState: 'snapshot',
});
const identities = (count: number) => Array.from({ length: count }, identity);

async function observer() {
  const found = await usage.resultDelivery(generation);
  if (!found) throw new Error('Nobody is signed in.');
  return found;
}

describe('a page', () => {
  test('reports under its lease, and the back end gets it', async () => {
    const observation = link();
    await usage.append(PAGE, await lease(), observation);
    await expect.poll(() => reports.records(CORE_USAGE_EVENTS).size).toBe(0);
    expect(batches).toEqual([[observation]]);
  });

  test('can not report for another sign-in', async () => {
    const old = await lease();
    signedIn = { sessionId: 'next', userId: 'other' };
    generation += 1;
    await expect(usage.append(PAGE, old, link())).rejects.toThrow(StaleSessionError);
    await expect(usage.append(PAGE, undefined, link())).rejects.toThrow(StaleSessionError);
    expect(reports.records(CORE_USAGE_EVENTS).size).toBe(0);
    // Both refusals count as cancelled, so neither is reported.
    expect(failures).toEqual([]);
    signedIn = undefined;
    await expect(usage.context(PAGE)).resolves.toBeUndefined();
  });

  test('has to exist, and to be looked at for what only an onlooker sees', async () => {
    await expect(usage.append(2, await lease(), link())).rejects.toThrow('Invalid core usage window.');
    await expect(usage.context(2)).resolves.toBeUndefined();
    isFocused = false;
    // The observation is parsed before focus is checked, so it has to be valid input for the focus
    // error to be the one that comes.
    const { relatedInputId: _, ...rest } = link({ kind: 'input', feature: 'ask', source: 'desktop' });
    await expect(usage.append(PAGE, await lease(), rest)).rejects.toThrow(
      'Core result window is not visible.',
    );
    // A link is not among the kinds that need focus, so it is taken from the same unfocused
    // window.
    await usage.append(PAGE, await lease(), link());
  });

  test('sets its clock against the back end’s', async () => {
    const probe = { probeId: randomUUID(), clockId: randomUUID(), sentMonotonicMs: 5 };
    await expect(usage.probe(PAGE, await lease(), probe)).resolves.toEqual({
      probeId: probe.probeId,
      serverAtMs: clock.now(),
    });
    await expect(usage.probe(PAGE, await lease(), { ...probe, more: 1 })).rejects.toThrow(
      'Invalid clock probe.',
    );
  });
});

describe('a batch', () => {
  // A batch holds 100. Where both kinds have plenty, as with 120 and 70, each gets 50; where one
  // has less, the other fills the rest, as 10 observations leave room for 90 deliveries.
  test.each([
    [120, 0, 100, 0],
    [120, 70, 50, 50],
    [10, 200, 10, 90],
  ])(
    'of %i observations and %i deliveries takes %i and %i',
    async (queued, delivered, observations, deliveries) => {
      // Refusing everything keeps the deliveries waiting, so that they compete with the
      // observations queued later.
      answer = () => Promise.reject(new TypeError('fetch failed'));
      (await observer()).received(identities(delivered));
      await expect.poll(() => clock.untilNext(), { interval: 1 }).toBe(30_000);
      usage.close();
      queue(Array(queued).fill(0));
      batches = [];
      await drained();
      const kinds = batches[0]?.map(({ kind }) => kind) ?? [];
      expect(kinds.filter((kind) => kind === 'link')).toHaveLength(observations);
      expect(kinds.filter((kind) => kind === 'result_delivery')).toHaveLength(deliveries);
    },
  );

  test('that is not acknowledged event by event goes again', async () => {
    const ids = queue([3, 2, 1]);
    // The first id is both accepted and rejected. That contradiction fails the whole batch, and
    // nothing leaves the queue.
    answer = async ([first = '', ...rest]) => ({
      acceptedEventIds: [first, ...rest],
      rejectedEventIds: [first],
    });
    await drained();
    // Now the first id is in neither list, which fails the batch in the same way.
    answer = async ([, ...rest]) => ({ acceptedEventIds: rest, rejectedEventIds: [] });
    await drained();
    expect(failures).toEqual(['delivery_failed', 'delivery_failed']);
    // Each id is in exactly one list, so the batch is settled: the accepted ones go, and the
    // rejected one moves to its own records.
    answer = async ([first = '', ...rest]) => ({ acceptedEventIds: rest, rejectedEventIds: [first] });
    await drained();
    expect(batches.map((batch) => batch.map(({ eventId }) => eventId))).toEqual([ids, ids, ids]);
    expect(reports.records(CORE_USAGE_EVENTS).size).toBe(0);
    expect([...reports.records(CORE_USAGE_REJECTED).keys()]).toEqual([ids[0]]);
  });

  test('leaves out what has waited too long, and tells how much was lost', async () => {
    answer = () => Promise.reject(new TypeError('fetch failed'));
    // The one of 31 days is too old, and 5,002 are two more than the 5,000 that may wait, so this
    // drain loses three.
    queue([31, ...Array(5_002).fill(1)]);
    await drained();
    // One more that is too old brings the total from three to four.
    queue([40]);
    await drained();
    const losses = batches.map((batch) => batch.filter(({ kind }) => kind === 'loss'));
    // The 5,000 observations that may wait, and one loss entry on top of them.
    expect(reports.records(CORE_USAGE_EVENTS).size).toBe(5_001);
    const waiting = [...reports.records(CORE_USAGE_EVENTS).values()].filter((entry) =>
      JSON.stringify(entry).includes('"kind":"loss"'),
    );
    // The total runs on in a single entry; a second drain with losses doesn't add another.
    expect(waiting).toEqual([expect.objectContaining({ event: expect.objectContaining({ lostTotal: 4 }) })]);
    expect(losses.flat()).toEqual([]);
  });
});

describe('a result', () => {
  test('is recorded once when it comes, and once when it is saved', async () => {
    const results = identities(2);
    const watching = await observer();
    watching.received(results);
    watching.received(results);
    const intents = watching.intents(results, mirror);
    // The intents go into the mirror with the same save as the results they tell of, and wait
    // there until `committed` takes them over.
    mirror.saveRecords('sessions', [], [], undefined, intents);
    expect(watching.intents(results, mirror)).toEqual([]);
    watching.committed(mirror);
    expect(mirror.records(CORE_RESULT_DELIVERY_INTENTS).size).toBe(0);
    // The mirror no longer holds the intents, so this time the account's own store has to know
    // that the results were recorded.
    expect(watching.intents(results, mirror)).toEqual([]);
    await expect.poll(() => clock.untilNext(), { interval: 1 }).toBe(30_000);
    await drained();
    const sent = batches.flat().map(({ resultId, phase }) => [resultId, phase]);
    // Two results with two phases each. The pairs are made strings below because a Set compares
    // arrays by identity.
    expect(sent).toHaveLength(4);
    expect(new Set(sent.map(String)).size).toBe(4);
  });

  test('that was replaced on its way is sent again', async () => {
    const [result] = identities(1);
    const watching = await observer();
    answer = async (acceptedEventIds) => {
      // Replaces the held delivery while its batch is under way: same record id, new event id.
      // Accepting the old event must not settle the newer one.
      const [[id, held] = []] = reports.records(CORE_RESULT_DELIVERIES);
      const newer = JSON.parse(JSON.stringify(held));
      newer.event.eventId = randomUUID();
      reports.saveRecords(CORE_RESULT_DELIVERIES, [{ id: id ?? '', value: newer }]);
      return { acceptedEventIds, rejectedEventIds: [] };
    };
    watching.received(result ? [result] : []);
    await expect.poll(() => clock.untilNext(), { interval: 1 }).toBe(30_000);
    answer = async (acceptedEventIds) => ({ acceptedEventIds, rejectedEventIds: [] });
    // The first call can return at once on the timer that already waits; the second waits for a
    // drain to end.
    await drained();
    await drained();
    expect(batches).toHaveLength(2);
  });

  test('waits 30 days to be sent, and is remembered for 90', async () => {
    answer = () => Promise.reject(new TypeError('fetch failed'));
    (await observer()).received(identities(1));
    await expect.poll(() => clock.untilNext(), { interval: 1 }).toBe(30_000);
    // Cancels the timer, so that moving the clock doesn't start a drain before the answer is
    // changed.
    usage.close();
    clock.pass(31 * DAY);
    answer = async (acceptedEventIds) => ({ acceptedEventIds, rejectedEventIds: [] });
    await drained();
    // After 31 days the delivery itself is no longer sent, only the count of what was lost.
    expect(batches.at(-1)).toEqual([expect.objectContaining({ kind: 'loss', lostTotal: 1 })]);
    // The expired delivery is still remembered, next to what the drain added for the loss.
    expect(reports.records(CORE_RESULT_DELIVERIES).size).toBe(2);
    // Counted from the last drain, so what was added on day 31 is past its 90 days too.
    clock.pass(91 * DAY);
    await drained();
    expect(reports.records(CORE_RESULT_DELIVERIES).size).toBe(0);
  });

  test('that is settled is not read again with every drain', async () => {
    (await observer()).received(identities(200));
    await expect.poll(() => clock.untilNext(), { interval: 1 }).toBe(30_000);
    usage.close();
    await drained();
    const parse = vi.spyOn(JSON, 'parse');
    await drained();
    // Parsing every settled delivery again would take at least 200 calls; the limit leaves room
    // for a few other reads.
    expect(parse.mock.calls.length).toBeLessThan(10);
    expect(batches.flat()).toHaveLength(200);
  });

  test('is not watched for an earlier sign-in', async () => {
    await expect(usage.resultDelivery(generation - 1)).resolves.toBeUndefined();
    const watching = await observer();
    generation += 1;
    // Recording is guarded, so the stale sign-in ends it without an error, while `intents` throws
    // to its caller, who is about to save.
    watching.received(identities(1));
    expect(() => watching.intents(identities(1), mirror)).toThrow(StaleSessionError);
    expect(reports.records(CORE_RESULT_DELIVERIES).size).toBe(0);
    expect(failures).toEqual([]);
  });
});

test('what waits goes again half a minute after the last drain, until the service is closed', async () => {
  answer = () => Promise.reject(new TypeError('fetch failed'));
  queue([0]);
  usage.resume();
  await expect.poll(() => clock.untilNext(), { interval: 1 }).toBe(30_000);
  clock.pass(30_000);
  await expect.poll(() => batches).toHaveLength(2);
  // The second drain may still be running. Once the service is closed, its end sets no new timer.
  usage.close();
  expect(clock.untilNext()).toBeUndefined();
});

test('what is under way when the account’s id is learned goes on in the account’s own store', async () => {
  // Made before the store changes. It has to look up the current store at each use, or its later
  // writes would go to the closed one.
  const observer = await usage.resultDelivery(generation);
  queue([0]);
  // Swaps the store between sending and acknowledging: the rows are copied over, the interim store
  // is closed, and the acknowledgement then has to be applied to the new store. The last drain's
  // batch goes through the same swap.
  answer = async (acceptedEventIds) => {
    const interim = reports;
    reports = openStore(':memory:', Buffer.alloc(0));
    adoptCoreUsage(interim, reports);
    interim.close();
    return { acceptedEventIds, rejectedEventIds: [] };
  };
  await drained();
  expect(reports.records(CORE_USAGE_EVENTS).size).toBe(0);

  observer?.committed(mirror);
  observer?.received([identity()]);
  expect(reports.records(CORE_RESULT_DELIVERIES).size).toBe(1);
  await drained();
  // A read or write on a closed interim store would have been reported here.
  expect(failures).toEqual([]);
});
