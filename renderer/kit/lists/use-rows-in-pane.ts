import { type RefCallback, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { scrollerOf } from '../page/scroller-of.ts';
import { watchScroller } from '../page/watch-scroller.ts';
import { type DrawnRows, drawsTheSame, rowsInView, rowTops, topOf, type View } from './rows-in-view.ts';
import { useRowHeights } from './use-virtual-rows.ts';

interface RowsInPaneOptions {
  /** Of the rows, in their order. */
  keys: readonly string[];
  /** How high a row probably is that was never drawn. */
  estimate: number;
  /** A row that must stay drawn, as one that somebody works in. */
  keep?: string;
}

export interface RowsInPane extends DrawnRows {
  /** For the element that holds nothing but the rows and the room of the others. */
  attach: RefCallback<HTMLElement>;
  /** For each drawn row, under its key. */
  measure: (key: string) => RefCallback<HTMLElement>;
  /** Scrolls at once, so that a row begins at this part of the pane's height, and draws it. */
  bring: (place: number, part: number) => void;
}

/** Draws only the rows in sight of a long list that stands among other things in a pane. */
export function useRowsInPane({ keys, estimate, keep }: RowsInPaneOptions): RowsInPane {
  const { measured, measure } = useRowHeights();
  const tops = useMemo(() => rowTops(keys, measured.heights, estimate), [keys, measured, estimate]);
  const kept = keep === undefined ? -1 : keys.indexOf(keep);
  const [view, setView] = useState<View>(() => ({ top: 0, height: window.innerHeight }));
  const drawn = useMemo(() => rowsInView(tops, view, kept), [tops, view, kept]);

  const list = useRef<HTMLElement>(null);
  const pane = useRef<HTMLElement>(undefined);
  const latest = useRef({ tops, kept });

  /** Scrolling within a row draws nothing anew. */
  const look = useCallback(() => {
    if (!list.current || !pane.current) return;
    const { top, height } = pane.current.getBoundingClientRect();
    // A pane that isn't laid out yet shows as much as the window could.
    const next = {
      top: top - list.current.getBoundingClientRect().top,
      height: height || window.innerHeight,
    };
    setView((last) => (drawsTheSame(latest.current, last, next) ? last : next));
  }, []);

  useLayoutEffect(() => {
    latest.current = { tops, kept };
    look();
  }, [tops, kept, look]);

  const attach = useCallback(
    (element: HTMLElement | null) => {
      list.current = element;
      const scroller = element && scrollerOf(element);
      if (!scroller) return;
      pane.current = scroller;
      const stop = watchScroller(scroller, look);
      return () => {
        stop();
        list.current = null;
        pane.current = undefined;
      };
    },
    [look],
  );

  const bring = useCallback(
    (place: number, part: number) => {
      if (!list.current || !pane.current) return;
      const { top, height } = pane.current.getBoundingClientRect();
      const rowTop = list.current.getBoundingClientRect().top + topOf(latest.current.tops, place);
      pane.current.scrollTop += rowTop - top - part * height;
      look();
    },
    [look],
  );

  return { ...drawn, attach, measure, bring };
}
