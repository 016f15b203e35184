/**
 * How long a page runs script during something that also has it wait, in milliseconds of its own thread. The sums of
 * `watchWork` would count every picture that is painted meanwhile; this reads the browser's trace instead.
 */
import type { Page } from 'playwright-core';
import { numberOf, recordOf, textOf } from '../main/base/values/stored-values.ts';

const SCRIPT = ['FunctionCall', 'EvaluateScript', 'RunMicrotasks'];
/** Script may force these. */
const LAYOUT = ['Layout', 'UpdateLayoutTree'];
const MARK = 'the page that is measured';

interface Span {
  name: string;
  thread: string;
  start: number;
  end: number;
  microseconds: number;
}

export async function scriptDuring(page: Page, act: () => Promise<unknown>): Promise<number> {
  const inspector = await page.context().newCDPSession(page);
  const traced: unknown[] = [];
  inspector.on('Tracing.dataCollected', ({ value }) => traced.push(...value));
  await inspector.send('Tracing.start', { categories: 'devtools.timeline,v8.execute,blink.user_timing' });
  await act();
  await page.evaluate((mark) => void performance.mark(mark), MARK);
  await Promise.all([
    new Promise((resolve) => inspector.once('Tracing.tracingComplete', resolve)),
    inspector.send('Tracing.end'),
  ]);
  await inspector.detach();

  const all = traced.map(spanOf).sort((one, other) => one.start - other.start || other.end - one.end);
  const thread = all.find(({ name }) => name === MARK)?.thread;
  if (!thread) throw new Error('The page is not in the trace.');
  const spans = all.filter((span) => span.thread === thread);
  const script = outermost(spans, SCRIPT);
  const forced = outermost(spans, LAYOUT).filter((span) => script.some((outer) => holds(outer, span)));
  return (sum(script) - sum(forced)) / 1000;
}

function spanOf(event: unknown): Span {
  const { name, pid, tid, ts, dur, tdur } = recordOf(event);
  const start = numberOf(ts) ?? 0;
  const end = start + (numberOf(dur) ?? 0);
  return { name: textOf(name) ?? '', thread: `${pid} ${tid}`, start, end, microseconds: numberOf(tdur) ?? 0 };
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

function sum(spans: readonly Span[]): number {
  return spans.reduce((total, { microseconds }) => total + microseconds, 0);
}
