/**
 * How long a page works for something, until it has drawn what comes of it. In milliseconds of the page's own thread,
 * as if the machine had its usual pace: others may slow it down.
 */
import type { Page } from 'playwright-core';
import { LOOKS_AT_PACE, sameWork, USUAL_MS } from '../main/base/fixtures/pace.fixture.ts';
import { numberOf, recordOf, textOf } from '../main/base/values/stored-values.ts';

/** What a screen with 60 pictures a second leaves for one, and how much of that a page's script may take. */
export const FRAME_MS = 16;
export const SCRIPT_MS = 8;

const PATIENCE_MS = 120_000;
const MOST_RESTLESS_SECONDS = 120;
const SCRIPT = ['FunctionCall', 'EvaluateScript', 'RunMicrotasks'];
/** Script may force these. Where it puts the caret, the browser reads the whole field for input methods. */
const FORCED = ['Layout', 'UpdateLayoutTree', 'WidgetBase::UpdateTextInputStateInternal'];
const TRACED =
  'devtools.timeline,disabled-by-default-devtools.timeline,v8.execute,blink.user_timing,renderer';
const FRAME_END = 'Layerize';
const TASK = 'RunTask';
const [BEGINS, DRAWN, ENDS] = ['a measurement begins', 'it is drawn', 'a measurement ends'];

interface Span {
  name: string;
  thread: string;
  start: number;
  end: number;
  microseconds: number;
}

/** Does something, and waits until the page has drawn what comes of it. */
export type Measure = (act: () => Promise<unknown>) => Promise<void>;

/** All that the page does for what is measured: script, styles, layout and painting. */
export async function workOfRounds(
  page: Page,
  play: (measure: Measure) => Promise<unknown>,
): Promise<number[]> {
  const soFar = await taskTime(page);
  const times: number[] = [];
  const slower = await paceDuring(page, () =>
    play(async (act) => {
      const before = await soFar();
      await act();
      await page.evaluate(painted);
      times.push((await soFar()) - before);
    }),
  );
  return times.map((time) => time / slower);
}

/**
 * The script of what each round measures. It is read from a trace, since the browser's own sum leaves out what runs
 * after a promise, as much of React's drawing does. All rounds share one: a page is slower just after a trace began.
 */
export async function scriptOfRounds(
  page: Page,
  rounds: number,
  play: (measure: Measure, round: number) => Promise<unknown>,
): Promise<number[]> {
  const mark = (name: string) => page.evaluate((given) => void performance.mark(given), name);
  const measure: Measure = async (act) => {
    await mark(BEGINS);
    await act();
    await page.evaluate(painted);
    await mark(ENDS);
  };
  const all = await traceOf(page, async () => {
    for (let round = 0; round < rounds; round++) await play(measure, round);
  });

  const begins = all.filter(({ name }) => name === BEGINS);
  const ends = all.filter(({ name }) => name === ENDS);
  if (ends.length !== rounds) throw new Error(`The trace holds ${ends.length} of ${rounds} rounds.`);
  return begins.map((begin, round) => {
    const whole = { ...begin, end: ends[round]?.start ?? begin.start };
    return scriptIn(all.filter((span) => span.thread === whole.thread && holds(whole, span)));
  });
}

/** While a large account still arrives, reading it again would count as the script of whatever is measured. */
export async function untilAtRest(page: Page): Promise<void> {
  for (let second = 0; second < MOST_RESTLESS_SECONDS; second++) {
    const waiting = await scriptOfRounds(page, 1, (measure) => measure(() => page.waitForTimeout(1000)));
    if (median(waiting) < SCRIPT_MS / 2) return;
  }
  throw new Error('The page never comes to rest.');
}

/** What a page does while something goes on, however many frames that takes. */
export interface WorkOfFrames {
  /** The script of each frame. */
  script: number[];
  /** The longest time for which nothing else got its turn, a click for one. */
  longestTask: number;
}

export async function workOfFrames(page: Page, act: () => Promise<unknown>): Promise<WorkOfFrames> {
  const mark = (name: string) => page.evaluate((given) => void performance.mark(given), name);
  const all = await traceOf(page, async () => {
    await mark(BEGINS);
    await act();
    await page.evaluate(painted);
    await mark(ENDS);
  });
  const [begins, ends] = [BEGINS, ENDS].map((name) => all.find((span) => span.name === name));
  if (!begins || !ends) throw new Error('The trace is not whole.');
  const spans = all.filter(
    ({ thread, start }) => thread === begins.thread && start >= begins.start && start < ends.start,
  );
  const frames = [begins, ...spans.filter(({ name }) => name === FRAME_END), ends];
  const script = frames.slice(1).map((frame, place) => {
    const whole = { ...frame, start: frames[place]?.start ?? frame.start, end: frame.start };
    return scriptIn(spans.filter((span) => holds(whole, span)));
  });
  return { script, longestTask: Math.max(...outermost(spans, [TASK]).map(millisecondsOf)) };
}

export interface WorkOfOpening {
  /** What the page works until what was asked for is drawn. */
  untilDrawn: number;
  /** The longest time for which a click has to wait after that. */
  longestAfter: number;
}

const SETTLES_MS = 1500;

/** `act` ends with a call of `until`, which sees what was asked for. */
export async function workOfOpening(page: Page, act: () => Promise<unknown>): Promise<WorkOfOpening> {
  const all = await traceOf(page, async () => {
    await page.evaluate((given) => void performance.mark(given), BEGINS);
    await act();
    await page.waitForTimeout(SETTLES_MS);
  });
  const [begins, drawn] = [BEGINS, DRAWN].map((name) => all.findLast((span) => span.name === name));
  if (!begins || !drawn) throw new Error('The trace is not whole.');
  const tasks = outermost(
    all.filter(({ thread, start }) => thread === begins.thread && start >= begins.start),
    [TASK],
  );
  return {
    untilDrawn: sum(tasks.filter(({ start }) => start < drawn.start)) / 1000,
    longestAfter: Math.max(0, ...tasks.filter(({ start }) => start >= drawn.start).map(millisecondsOf)),
  };
}

/** The keys are pressed in turn, so many times each. Answers the usual script of the slowest. */
export async function scriptOfKeys(page: Page, keys: readonly string[], presses: number): Promise<number> {
  const keyOf = (round: number) => keys[round % keys.length] ?? '';
  const times = await scriptOfRounds(page, presses * keys.length, (measure, round) =>
    measure(() => page.keyboard.press(keyOf(round))),
  );
  return Math.max(...keys.map((key) => median(times.filter((_, round) => keyOf(round) === key))));
}

/** Looks only when something has changed, and ends once that is drawn. */
export function until(window: Page, isSo: string): Promise<void> {
  return window.evaluate(
    `new Promise((resolve, reject) => {
      setTimeout(reject, ${PATIENCE_MS}, new Error(${JSON.stringify(`Not so: ${isSo}`)}));
      const look = () => {
        if (!(${isSo})) return;
        changes.disconnect();
        (${painted})().then(() => {
          performance.mark('${DRAWN}');
          resolve();
        });
      };
      const changes = new MutationObserver(look);
      changes.observe(document.body, { childList: true, subtree: true, attributes: true });
      look();
    })`,
  );
}

/** The usual one of some measurements: a collection of garbage falls into one or another. */
export function median(values: readonly number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)] ?? Number.NaN;
}

function painted(): Promise<void> {
  return new Promise((resolve) => {
    requestAnimationFrame(() => {
      const afterwards = new MessageChannel();
      afterwards.port1.onmessage = () => resolve();
      afterwards.port2.postMessage(undefined);
    });
  });
}

async function taskTime(page: Page): Promise<() => Promise<number>> {
  const inspector = await page.context().newCDPSession(page);
  await inspector.send('Performance.enable', { timeDomain: 'threadTicks' });
  return async () => {
    const { metrics } = await inspector.send('Performance.getMetrics');
    return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN);
  };
}

/**
 * How many times slower than usual the page is. It has quick and slow seconds, so one good look says little. Yet what is
 * measured must not excuse itself: as many looks as there were before it were no slower.
 */
export async function paceDuring(page: Page, act: () => Promise<unknown>): Promise<number> {
  const soFar = await taskTime(page);
  const times: number[] = [];
  async function look() {
    for (let time = 0; time < LOOKS_AT_PACE; time++) {
      const before = await soFar();
      await page.evaluate(sameWork);
      times.push((await soFar()) - before);
    }
  }
  await look();
  await act();
  await look();
  const usual = times.toSorted((one, other) => one - other)[LOOKS_AT_PACE - 1] ?? Number.NaN;
  return usual / USUAL_MS.page;
}

async function traceOf(page: Page, act: () => Promise<void>): Promise<Span[]> {
  const inspector = await page.context().newCDPSession(page);
  const traced: unknown[] = [];
  inspector.on('Tracing.dataCollected', ({ value }) => traced.push(...value));
  const slower = await paceDuring(page, async () => {
    await inspector.send('Tracing.start', { categories: TRACED });
    await act();
    await Promise.all([
      new Promise((resolve) => inspector.once('Tracing.tracingComplete', resolve)),
      inspector.send('Tracing.end'),
    ]);
  });
  await inspector.detach();
  return traced
    .map((event) => spanOf(event, slower))
    .sort((one, other) => one.start - other.start || other.end - one.end);
}

function scriptIn(spans: readonly Span[]): number {
  const script = outermost(spans, SCRIPT);
  const forced = outermost(spans, FORCED).filter((span) => script.some((outer) => holds(outer, span)));
  return (sum(script) - sum(forced)) / 1000;
}

function spanOf(event: unknown, slower: number): Span {
  const { name, pid, tid, ts, dur, tdur } = recordOf(event);
  const start = numberOf(ts) ?? 0;
  const end = start + (numberOf(dur) ?? 0);
  const microseconds = (numberOf(tdur) ?? 0) / slower;
  return { name: textOf(name) ?? '', thread: `${pid} ${tid}`, start, end, microseconds };
}

function outermost(spans: readonly Span[], names: readonly string[]): Span[] {
  const found: Span[] = [];
  for (const span of spans) {
    const last = found.at(-1);
    if (names.includes(span.name) && !(last && holds(last, span))) found.push(span);
  }
  return found;
}

function holds(outer: Span, inner: Span): boolean {
  return outer.start <= inner.start && inner.start < outer.end;
}

function millisecondsOf({ microseconds }: Span): number {
  return microseconds / 1000;
}

function sum(spans: readonly Span[]): number {
  return spans.reduce((total, { microseconds }) => total + microseconds, 0);
}
