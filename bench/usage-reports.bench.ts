/** What an account's start has to do with all that was reported before it. */
import { randomBytes, randomUUID } from 'node:crypto';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { retainResultDeliveries } from '../main/account/core-usage/result-deliveries.ts';
import { createUsageReports } from '../main/account/core-usage/usage-reports.ts';
import { type LocalStore, openStore } from '../main/account/stores/local-store.ts';
import { createOutbox } from '../main/account/stores/outbox.ts';
import { longestHold } from '../main/base/fixtures/longest-hold.fixture.ts';
import type { Benchmark } from './benchmark.ts';

/** Of the first pull of a large account. */
const REPORTS = 20_000;
const ROUNDS = 9;

function report(store: LocalStore, count: number): void {
  const clockId = randomUUID();
  const intents = Array.from({ length: count }, (_, number) => ({
    account: 'user',
    queuedAt: Date.now(),
    event: {
      kind: 'result_delivery' as const,
      phase: number % 2 === 0 ? ('received' as const) : ('local_available' as const),
      eventId: randomUUID(),
      resultKind: 'transcript' as const,
      resultId: randomUUID(),
      resultVersion: randomUUID(),
      contentState: 'complete' as const,
      platform: 'macos' as const,
      clockId,
      occurredAtMs: Date.now(),
      monotonicMs: number,
    },
  }));
  retainResultDeliveries(store, intents);
}

/** An account's stores, opened as often as somebody likes. */
function account() {
  const folder = mkdtempSync(join(tmpdir(), 'noriva-bench-'));
  const key = randomBytes(32);
  const mirror = openStore(':memory:', key);
  const place = {
    environment: 'dev' as const,
    owner: async () => ({ sessionId: 'session', userId: 'user' }),
    localData: async () => mirror,
    key: () => key,
  };
  async function withStores<Result>(
    work: (stores: { outbox: LocalStore; reports: () => Promise<LocalStore> }) => Result | Promise<Result>,
  ): Promise<Result> {
    const outbox = createOutbox({ ...place, dir: join(folder, 'outbox') });
    const reports = createUsageReports({ ...place, dir: join(folder, 'reports'), outbox: outbox.open });
    try {
      return await work({ outbox: await outbox.open(), reports: reports.open });
    } finally {
      outbox.close();
      reports.close();
    }
  }
  return { withStores, end: () => rmSync(folder, { recursive: true }) };
}

async function opening({ withStores }: ReturnType<typeof account>): Promise<number> {
  const begun = performance.now();
  return withStores(async ({ reports }) => {
    await reports();
    return performance.now() - begun;
  });
}

async function openingAfterReports(): Promise<number> {
  const [used, fresh] = [account(), account()];
  await used.withStores(async ({ reports }) => report(await reports(), REPORTS));
  await fresh.withStores(({ reports }) => reports());
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round++) ratios.push((await opening(used)) / (await opening(fresh)));
  for (const { end } of [used, fresh]) end();
  return ratios.sort((one, other) => one - other)[Math.floor(ROUNDS / 2)] ?? Number.POSITIVE_INFINITY;
}

/** The least of a few: what else the machine does, and its disk, only ever lengthens it. */
async function takingAlong(): Promise<number> {
  const holds: number[] = [];
  for (let time = 0; time < 3; time++) {
    const { withStores, end } = account();
    await withStores(({ outbox }) => report(outbox, REPORTS));
    holds.push(await withStores(({ reports }) => longestHold(reports())));
    end();
  }
  return Math.min(...holds);
}

export const benchmarks: Benchmark[] = [
  {
    name: `opening an account's outbox and its ${REPORTS} usage reports, against an account without any`,
    limit: 2,
    run: openingAfterReports,
  },
  {
    name: 'milliseconds for which everything else waits while the reports of an earlier version are taken along',
    limit: 50,
    run: takingAlong,
  },
];
