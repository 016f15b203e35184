import { beforeEach, expect, test } from 'vitest';
import { createActiveUsage, type UsageReport, type UsageSample } from './active-usage.ts';

const SECOND = 1000;
const MIDNIGHT = Date.UTC(2026, 9, 6);
const START = Date.UTC(2026, 9, 5, 9);

let reports: [account: string, seconds: number, from: number, to: number][];
let usage: ReturnType<typeof createActiveUsage>;
let clock: { at: number; monotonic: number };

beforeEach(() => {
  reports = [];
  clock = { at: START, monotonic: 0 };
  usage = createActiveUsage({
    emit: (report: UsageReport, account) =>
      reports.push([account, report.active_seconds, report.started_at_ms, report.ended_at_ms]),
    randomUUID: () => 'id',
  });
});

/** A sample after so many milliseconds on both clocks. */
function after(milliseconds: number, sample: Partial<UsageSample> = {}): void {
  clock.at += milliseconds;
  clock.monotonic += milliseconds;
  usage.sample({ ...clock, account: 'mika', active: true, idleMs: 0, ...sample });
}

function use(seconds: number): void {
  for (let second = 0; second < seconds; second++) after(SECOND);
}

test('reports each minute of steady use, one after the other without a gap', () => {
  after(0);
  use(120);
  expect(reports).toEqual([
    ['mika', 60, START, START + 60 * SECOND],
    ['mika', 60, START + 60 * SECOND, START + 120 * SECOND],
  ]);
  use(5);
  usage.reset();
  expect(reports.slice(2)).toEqual([['mika', 5, START + 120 * SECOND, START + 125 * SECOND]]);
});

test('parts what crosses midnight', () => {
  clock.at = MIDNIGHT - 1500;
  after(0);
  use(3);
  usage.flush();
  expect(reports).toEqual([
    ['mika', 1.5, MIDNIGHT - 1500, MIDNIGHT],
    ['mika', 1.5, MIDNIGHT, MIDNIGHT + 1500],
  ]);
});

test.each<[string, () => void, number]>([
  ['the window is left', () => after(SECOND, { active: false }), 11],
  ['another account signs in', () => after(SECOND, { account: 'jonas' }), 10],
  ['the machine was busy for too long', () => after(6 * SECOND), 10],
  [
    'nobody has touched the computer for a minute',
    () => {
      after(0.2 * SECOND, { idleMs: 59 * SECOND });
      after(1.2 * SECOND, { idleMs: 60.2 * SECOND });
    },
    11.2,
  ],
])('reports what was measured when %s', (_case, happen, seconds) => {
  after(0);
  use(10);
  happen();
  expect(reports.map(([account, active]) => [account, active])).toEqual([['mika', seconds]]);
});

test('counts nothing across a clock that was set', () => {
  after(0);
  use(2);
  clock.at += 3600 * SECOND;
  after(SECOND);
  use(1);
  usage.flush();
  expect(reports.map(([, seconds]) => seconds)).toEqual([2, 1]);
});
