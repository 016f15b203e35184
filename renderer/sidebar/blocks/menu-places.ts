/** Where the sidebar's menus stand in the window: they are wider than the sidebar, and reach over the page. */
import type { CSSProperties } from 'react';

type Box = Pick<DOMRect, 'left' | 'top' | 'bottom'>;
type Room = Pick<Window, 'innerWidth' | 'innerHeight'>;
type Entry = { note?: string; separated?: boolean };

export const ACTION_MENU_WIDTH = 264;
const MARGIN = 8;
const GAP = 4;

/** Known before it is drawn, so that it opens on the right side at once. */
export function menuHeight(items: readonly Entry[]): number {
  return items.reduce((sum, { note, separated }) => sum + (note ? 38 : 26) + (separated ? 9 : 0), 10);
}

export function actionMenuPlace(anchor: Box, items: readonly Entry[], room: Room): CSSProperties {
  const width = ACTION_MENU_WIDTH;
  const left = Math.max(MARGIN, Math.min(anchor.left, room.innerWidth - width - MARGIN));
  const top = anchor.bottom + GAP;
  const fitsBelow = top + menuHeight(items) <= room.innerHeight - MARGIN;
  // An agent may connect while it is open.
  const below = { top, maxHeight: room.innerHeight - top };
  return { left, width, ...(fitsBelow ? below : placeAbove(anchor, GAP, room)) };
}

/** What doesn't fit above scrolls. */
export function placeAbove({ top }: Box, gap: number, { innerHeight }: Room): CSSProperties {
  return { bottom: innerHeight - top + gap, maxHeight: top - gap - MARGIN };
}

export function ringMenuPlace(footer: Box, room: Room): CSSProperties {
  return {
    left: Math.max(MARGIN, Math.min(footer.left + 2, room.innerWidth - 232)),
    ...placeAbove(footer, GAP, room),
  };
}
