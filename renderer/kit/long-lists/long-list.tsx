import { Fragment, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { scrollerOf } from '../page/scroller-of.ts';
import { watchScroller } from '../page/watch-scroller.ts';
import { AT_FIRST, drawnPart, type Sight, sightOf } from './in-sight.ts';

interface LongListProps<Entry> {
  entries: readonly Entry[];
  /** Of every row, in pixels, with the gap below it. */
  rowHeight: number;
  /** Lays the rows out as a grid. */
  className?: string;
  /** Draws a row, which must hold no state: it may be another entry's the next moment. */
  children: (entry: Entry) => ReactNode;
}

/**
 * A page may hold thousands of people, apps or reminders, in several lists below each other. Of each, only what is
 * in sight is drawn; the rest is room of the right height.
 */
export function LongList<Entry>({ entries, rowHeight, className, children }: LongListProps<Entry>) {
  const list = useRef<HTMLDivElement>(null);
  const pane = useRef<HTMLElement>(undefined);
  const [sight, setSight] = useState(AT_FIRST);
  const [look] = useState(() => () => {
    if (!list.current || !pane.current) return;
    const next = sightOf(list.current, pane.current, rowHeight);
    setSight((last) => (isSame(last, next) ? last : next));
  });

  // What stands above the list may have grown or shrunk with whatever was drawn last.
  useLayoutEffect(look);
  useEffect(() => {
    const scroller = list.current && scrollerOf(list.current);
    if (!scroller) return;
    pane.current = scroller;
    return watchScroller(scroller, look);
  }, [look]);

  const { start, end, rowsBefore, rowsAfter } = drawnPart(sight, entries.length);
  const room = { paddingBlock: `${rowsBefore * rowHeight}px ${rowsAfter * rowHeight}px` };
  return (
    <div ref={list} className={className} style={room}>
      {entries.slice(start, end).map((entry, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: what a search finds is written into the rows that are there
        <Fragment key={start + place}>{children(entry)}</Fragment>
      ))}
    </div>
  );
}

function isSame(one: Sight, other: Sight): boolean {
  return one.first === other.first && one.last === other.last && one.columns === other.columns;
}
