/**
 * Where the right column of a chat page stands: beside the chat while both have room, else over it. The views of the
 * page itself and the tabs that were opened there each keep a width of their own.
 */
import { isFiniteNumber, isRecord } from '../../../main/base/values/stored-values.ts';
import { within } from '../../../main/base/values/within.ts';
import type { ColumnDivider } from '../columns/column-handle.tsx';
import { usePersisted } from '../page/use-persisted.ts';

/** `chat` is the least that the chat keeps. */
export const SPLIT = { default: 420, min: 380, max: 720, chat: 520 };

export interface SplitPrefs {
  width: number;
  /** The user closed the column. */
  collapsed: boolean;
  /** With opened tabs; half of the page until it was dragged. */
  opened?: number;
}

export const DEFAULT_PREFS: SplitPrefs = { width: SPLIT.default, collapsed: false };

export interface ColumnPlacement {
  fits: boolean;
  beside: boolean;
  width: number;
  max: number;
}

export function useSplitPrefs() {
  return usePersisted('noriva.agent.changesColumn', DEFAULT_PREFS, isSplitPrefs);
}

export function isSplitPrefs(value: unknown): value is SplitPrefs {
  return (
    isRecord(value) &&
    isFiniteNumber(value.width) &&
    typeof value.collapsed === 'boolean' &&
    (value.opened === undefined || isFiniteNumber(value.opened))
  );
}

/** `page` is the width of the chat page, `opened` says that an opened tab is shown. */
export function placeColumn(
  page: number,
  hasContent: boolean,
  prefs: SplitPrefs,
  opened = false,
): ColumnPlacement {
  const fits = page >= SPLIT.chat + SPLIT.min;
  const max = Math.max(SPLIT.min, page - SPLIT.chat);
  const half = Math.min(SPLIT.max, Math.round(page / 2));
  const chosen = Math.round(opened ? (prefs.opened ?? half) : prefs.width);
  const width = fits ? within(SPLIT.min, chosen, max) : Math.min(page, within(SPLIT.min, chosen, SPLIT.max));
  return { fits, beside: hasContent && fits && (opened || !prefs.collapsed), width, max };
}

export function splitDivider(
  { width, max }: ColumnPlacement,
  prefs: SplitPrefs,
  setPrefs: (prefs: SplitPrefs) => void,
  opened = false,
): ColumnDivider {
  function drag(requested: number) {
    const chosen = within(SPLIT.min, Math.round(requested), max);
    setPrefs(opened ? { ...prefs, opened: chosen } : { ...prefs, width: chosen });
  }
  return {
    value: width,
    min: SPLIT.min,
    max,
    drag,
    step: (by) => drag(width + by),
    reset: () => setPrefs(opened ? { ...prefs, opened: undefined } : { ...prefs, width: SPLIT.default }),
    // Every move is kept at once.
    commit: () => {},
  };
}
