/**
 * The column at the right of a conversation: the page's own views, and the tabs that the window opened there. It stands
 * beside the conversation while both have room, and lies over it otherwise.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { ColumnDivider } from '../../kit/columns/column-handle.tsx';
import { placeColumn, splitDivider, useSplitPrefs } from '../../kit/right-column/column-placement.ts';
import type { OpenedTabs } from '../../kit/right-column/right-panel.tsx';
import { useElementWidth } from '../../kit/right-column/use-element-width.ts';
import type { ViewTab } from '../../kit/right-column/view-tabs.tsx';

export interface ColumnTabs extends OpenedTabs {
  /** No tab is in front any more; they may all stay. */
  onLeave: () => void;
}

export interface RightColumn<View extends string> {
  /** For the element that the conversation and the column share. */
  setPage: (page: HTMLElement | null) => void;
  views: readonly (ViewTab & { value: View })[];
  view?: View;
  tabs?: ColumnTabs;
  isOpen: boolean;
  isBeside: boolean;
  divider: ColumnDivider;
  /** Absent while there is nothing to show. */
  toggle?: () => void;
  showOwn: (view: View) => void;
  fold: () => void;
}

export function useRightColumn<View extends string = never>(
  tabs: ColumnTabs | undefined,
  views: RightColumn<View>['views'] = [],
): RightColumn<View> {
  const [page, setPage] = useState<HTMLElement | null>(null);
  const width = useElementWidth(page);
  const [prefs, setPrefs] = useSplitPrefs();
  const [overlayOpen, setOverlayOpen] = useState(false);
  const [chosen, setChosen] = useState<View>();
  const userFolded = useRef(false);

  const hasOwn = views.length > 0;
  const tabInFront = tabs?.active !== undefined;
  const placement = placeColumn(width, hasOwn || tabInFront, prefs, tabInFront);
  const { fits, beside } = placement;
  if (fits && overlayOpen) setOverlayOpen(false);
  const isOpen = width > 0 && (beside || (!fits && (tabInFront || (hasOwn && overlayOpen))));

  function setOpen(open: boolean) {
    if (!fits) setOverlayOpen(open);
    // All conversations share this choice: one that has no views of its own doesn't make it.
    else if (hasOwn && prefs.collapsed === open) setPrefs({ ...prefs, collapsed: !open });
  }

  function fold() {
    userFolded.current = tabInFront;
    setOpen(false);
    if (tabInFront) tabs.onLeave();
  }

  function showOwn(view: View) {
    setChosen(view);
    setOpen(true);
    if (tabInFront) tabs.onLeave();
  }

  function toggle() {
    const last = tabs?.tabs.at(-1);
    if (isOpen) fold();
    else if (hasOwn) setOpen(true);
    else if (last) tabs?.onPick(last.key);
  }

  useWhenEnded(tabInFront, () => {
    if (hasOwn && !userFolded.current) setOpen(true);
    userFolded.current = false;
  });

  return {
    setPage,
    views,
    view: (views.find(({ value }) => value === chosen) ?? views[0])?.value,
    tabs,
    isOpen,
    isBeside: beside,
    divider: splitDivider(placement, prefs, setPrefs, tabInFront),
    toggle: hasOwn || tabs?.tabs.length ? toggle : undefined,
    showOwn,
    fold,
  };
}

function useWhenEnded(holds: boolean, ended: () => void) {
  const held = useRef(holds);
  const endedNow = useEffectEvent(ended);
  useEffect(() => {
    if (held.current && !holds) endedNow();
    held.current = holds;
  }, [holds]);
}
