import { type RefCallback, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { watchScroller } from '../page/watch-scroller.ts';
import { findRow } from './row-focus.ts';
import {
  type DrawnRows,
  drawsTheSame,
  type KnownTops,
  rowsInView,
  rowTops,
  topOf,
  type View,
} from './rows-in-view.ts';

interface VirtualRowsOptions {
  /** Of the rows, in their order. */
  keys: readonly string[];
  /** How high a row probably is that was never drawn. */
  estimate: number;
  /** Gets the element that scrolls. */
  scroller: { current: HTMLElement | null };
  /** The list's name: it opens again where it was left. */
  remember?: string;
  /** A row that must stay drawn, as one that is being dragged. */
  keep?: string;
}

export interface VirtualRows extends DrawnRows {
  attach: RefCallback<HTMLElement>;
  /** For each drawn row, under its key. */
  measure: (key: string) => RefCallback<HTMLElement>;
  reveal: (key: string) => void;
}

/** How far each named list was scrolled. */
const scrolls = new Map<string, number>();

function scrollOf(list: string | undefined): number {
  return (list && scrolls.get(list)) || 0;
}

/** Lets the next account's lists begin at their tops. */
export function forgetScrolls() {
  scrolls.clear();
}

/** Draws only the rows in sight of a list of any length. */
export function useVirtualRows(options: VirtualRowsOptions): VirtualRows {
  const { keys, estimate, scroller, remember, keep } = options;
  const { measured, measure } = useRowHeights();
  const tops = useRowTops(keys, measured, estimate);
  const kept = keep === undefined ? -1 : keys.indexOf(keep);
  const [view, setView] = useState<View>(() => ({ top: scrollOf(remember), height: 0 }));
  const drawn = useMemo(() => rowsInView(tops, orWindow(view), kept), [tops, view, kept]);

  const latest = useRef({ keys, tops, kept });
  /** Where a row stands among rows that were never drawn is a guess, until it is drawn with them. */
  const awaited = useRef<string>(undefined);

  /** Scrolling within a row draws nothing anew. */
  const look = useCallback(
    (element: HTMLElement) => {
      const next = { top: element.scrollTop, height: element.clientHeight };
      if (remember) scrolls.set(remember, next.top);
      setView((last) => (drawsTheSame(latest.current, orWindow(last), orWindow(next)) ? last : next));
    },
    [remember],
  );

  useLayoutEffect(() => {
    const isSame = latest.current.tops === tops && latest.current.kept === kept;
    latest.current = { keys, tops, kept };
    // The list that opens was looked at as it was attached, and each look lays out the whole screen.
    if (isSame) return;
    // A scroll that made no difference to the rows before may make one to these.
    if (scroller.current) look(scroller.current);
  }, [keys, tops, kept, scroller, look]);

  const attach = useCallback(
    (element: HTMLElement | null) => {
      scroller.current = element;
      if (!element) return;
      const left = scrollOf(remember);
      // A new list begins at its top, and telling it so would have all of the new screen laid out twice.
      if (left > 0) element.scrollTop = left;
      const stop = watchScroller(element, () => look(element));
      return () => {
        stop();
        scroller.current = null;
      };
    },
    [scroller, remember, look],
  );

  const reveal = useCallback(
    (key: string) => {
      const element = scroller.current;
      const place = latest.current.keys.indexOf(key);
      if (!element || place < 0) return;
      const top = topOf(latest.current.tops, place);
      const bottom = topOf(latest.current.tops, place + 1);
      if (top < element.scrollTop) element.scrollTop = top;
      else if (bottom > element.scrollTop + element.clientHeight)
        element.scrollTop = bottom - element.clientHeight;
      // Not only when the scroll is told: the row is to be there as soon as it is asked for.
      look(element);
      if (!showWhole(element, key)) awaited.current = key;
    },
    [scroller, look],
  );

  useLayoutEffect(() => {
    const key = awaited.current;
    awaited.current = undefined;
    if (key !== undefined && scroller.current) showWhole(scroller.current, key);
  });

  return { ...drawn, attach, measure, reveal };
}

/** Answers whether the row is drawn. */
function showWhole(list: HTMLElement, key: string): boolean {
  const row = findRow(list, key);
  row?.scrollIntoView({ block: 'nearest' });
  return row !== null;
}

type Measured = ReturnType<typeof useRowHeights>['measured'];

function useRowTops(keys: readonly string[], measured: Measured, estimate: number): Float64Array {
  const [last] = useState<{ known?: KnownTops; measured?: Measured; estimate?: number }>({});
  return useMemo(() => {
    const since = measured.times - (last.measured?.times ?? Number.NEGATIVE_INFINITY);
    const isKnown = last.estimate === estimate && since <= 1;
    const known = isKnown && last.known && { ...last.known, measured: since ? measured.latest : undefined };
    const tops = rowTops(keys, measured.heights, estimate, known || undefined);
    Object.assign(last, { known: { keys, tops }, measured, estimate });
    return tops;
  }, [last, keys, measured, estimate]);
}

function orWindow({ top, height }: View): View {
  return { top, height: height || window.innerHeight };
}

/** How high the rows are that were ever drawn. */
export function useRowHeights() {
  // The map itself only grows; a new record around it says what is new in it.
  const [measured, setMeasured] = useState(() => ({
    heights: new Map<string, number>(),
    times: 0,
    latest: [] as readonly string[],
  }));
  const [rows] = useState(() => ({
    keys: new WeakMap<Element, string>(),
    callbacks: new Map<string, RefCallback<HTMLElement>>(),
    sizes: new ResizeObserver((entries) => {
      const latest = entries.flatMap(({ target, borderBoxSize, contentRect }) => {
        const key = rows.keys.get(target);
        const height = borderBoxSize[0]?.blockSize ?? contentRect.height;
        if (key === undefined || height <= 0 || measured.heights.get(key) === height) return [];
        measured.heights.set(key, height);
        return [key];
      });
      if (latest.length > 0) setMeasured(({ heights, times }) => ({ heights, times: times + 1, latest }));
    }),
  }));

  const measure = useCallback(
    (key: string) => {
      const known = rows.callbacks.get(key);
      if (known) return known;
      const callback = (element: HTMLElement | null) => {
        if (!element) return;
        rows.keys.set(element, key);
        rows.sizes.observe(element);
        return () => {
          rows.sizes.unobserve(element);
          rows.callbacks.delete(key);
        };
      };
      rows.callbacks.set(key, callback);
      return callback;
    },
    [rows],
  );
  return { measured, measure };
}
