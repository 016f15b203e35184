/** When the person spoke into the microphone. The speech service tells voices apart; this tells which is theirs. */
import type { MicSpanPair } from '../session/live-view.ts';

const MIC_SPAN_GAP_MS = 300;
const MAX_LIVE_MIC_SPANS = 2000;

export interface MicSpan {
  startMs: number;
  endMs: number;
}

export interface MicActivity {
  /** Takes every frame, in order. */
  add: (ms: number, lengthMs: number, active: boolean, systemHeard: boolean) => void;
  /** In order, and apart from each other. */
  readonly spans: readonly MicSpan[];
  /** Whether anything was ever heard of the call. */
  othersHeard: () => boolean;
}

export function createActivity(): MicActivity {
  const spans: MicSpan[] = [];
  let othersHeard = false;
  return {
    spans,
    othersHeard: () => othersHeard,
    add(ms, lengthMs, active, systemHeard) {
      othersHeard ||= systemHeard;
      if (!active) return;
      const last = spans.at(-1);
      if (last && ms <= last.endMs) last.endMs = Math.max(last.endMs, ms + lengthMs);
      else spans.push({ startMs: ms, endMs: ms + lengthMs });
    },
  };
}

export function overlap({ startMs, endMs }: MicSpan, spans: readonly MicSpan[]): number {
  let low = 0;
  let high = spans.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((spans[middle]?.endMs ?? 0) > startMs) high = middle;
    else low = middle + 1;
  }
  let total = 0;
  for (let span = spans[low]; span && span.startMs < endMs; span = spans[++low]) {
    total += Math.min(span.endMs, endMs) - Math.max(span.startMs, startMs);
  }
  return total;
}

/**
 * When the user spoke, for the back end, without the breaths between words. None when there are more spans than it
 * takes.
 */
export function micSpansOf(spans: readonly MicSpan[]): MicSpanPair[] | undefined {
  const pairs: MicSpanPair[] = [];
  for (const span of spans) {
    const [start, end] = [Math.round(span.startMs), Math.round(span.endMs)];
    const last = pairs.at(-1);
    if (last && start - last[1] < MIC_SPAN_GAP_MS) last[1] = Math.max(last[1], end);
    else if (end > start) pairs.push([start, end]);
  }
  return pairs.length > MAX_LIVE_MIC_SPANS ? undefined : pairs;
}
