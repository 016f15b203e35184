/** The code spans of a markdown text, by the rule of CommonMark. */

/** Positions in the text; `close` is the one after the last backtick. */
export interface CodeSpan {
  open: number;
  contentStart: number;
  contentEnd: number;
  close: number;
}

interface BacktickRun {
  start: number;
  length: number;
  /** Its first backtick stands for itself. */
  escaped: boolean;
}

/** Each run is closed by the next one of its own length, which is looked up, so that many runs take no longer. */
export function findCodeSpans(text: string): CodeSpan[] {
  const runs = backtickRuns(text);
  const closerAfter = closersOf(runs);
  const spans: CodeSpan[] = [];
  let end = 0;
  for (const { start, length, escaped } of runs) {
    if (start < end) continue;
    const open = escaped ? start + 1 : start;
    const opening = escaped ? length - 1 : length;
    const closer = closerAfter(start, opening);
    if (closer === undefined) continue;
    end = closer + opening;
    spans.push({ open, contentStart: open + opening, contentEnd: closer, close: end });
  }
  return spans;
}

function backtickRuns(text: string): BacktickRun[] {
  return [...text.matchAll(/`+/g)].map(({ index: start, 0: run }) => {
    let before = start;
    while (text[before - 1] === '\\') before -= 1;
    return { start, length: run.length, escaped: (start - before) % 2 === 1 };
  });
}

/** To be asked for places further and further on: what lies behind them is forgotten. */
function closersOf(runs: readonly BacktickRun[]) {
  const starts = new Map<number, { list: number[]; next: number }>();
  for (const { start, length } of runs) {
    const same = starts.get(length);
    if (same) same.list.push(start);
    else starts.set(length, { list: [start], next: 0 });
  }
  return (place: number, length: number): number | undefined => {
    const same = starts.get(length);
    if (!same) return undefined;
    while ((same.list[same.next] ?? Infinity) <= place) same.next += 1;
    return same.list[same.next];
  };
}
