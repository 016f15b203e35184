/** The asterisks and backticks of a span are drawn only while the selection touches it. */
import { constructsOf } from './constructs.ts';
import type { ShownTest } from './look-runs.ts';
import type { MarkdownConstruct } from './read-block.ts';

export type TextRange = readonly [start: number, end: number];

export function touches({ start, end }: MarkdownConstruct, from: number, to: number): boolean {
  return start <= to && from <= end;
}

/** The starts of the constructs whose markers are drawn, as one text that can be compared. */
export function shownAt(draft: string, [from, to]: TextRange): string {
  return constructsOf(draft)
    .filter((construct) => construct.kind !== 'list' && touches(construct, from, to))
    .map(({ start }) => start)
    .join(',');
}

export function shownTest(shown: string): ShownTest {
  const starts = new Set(shown === '' ? [] : shown.split(',').map(Number));
  return ({ start }) => starts.has(start);
}

/** Whoever selects all that can be seen of a span means its hidden markers too. */
export function overHidden(
  constructs: readonly MarkdownConstruct[],
  isDrawn: ShownTest,
  from: number,
  to: number,
): TextRange {
  if (from === to) return [from, to];
  // Inner spans first: with their markers, the selection may cover the content of the span around them.
  return constructs.reduceRight<TextRange>(
    (range, construct) => {
      const { kind, start, end, marker } = construct;
      const coversContent = range[0] <= start + marker && range[1] >= end - marker;
      if (kind === 'list' || !coversContent || isDrawn(construct)) return range;
      return [Math.min(range[0], start), Math.max(range[1], end)];
    },
    [from, to],
  );
}

/** The page can't tell the two sides of hidden markers apart. A caret that comes to a span is still outside it. */
export function outsideHidden(
  constructs: readonly MarkdownConstruct[],
  isDrawn: ShownTest,
  caret: number,
): number {
  return constructs.reduceRight((at, construct) => {
    const { kind, start, end, marker } = construct;
    if (kind === 'list' || isDrawn(construct)) return at;
    if (at === end - marker) return end;
    return at === start + marker ? start : at;
  }, caret);
}
