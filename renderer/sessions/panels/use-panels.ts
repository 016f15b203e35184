/** Which panels stand beside a session's notes: the same for every session and in every window. */
import { useState } from 'react';
import { usePersisted } from '../../kit/page/use-persisted.ts';

/** The panels, in the order in which they stand. */
export const PANELS = ['transcript', 'follow-ups'] as const;
export type PanelId = (typeof PANELS)[number];

export const PANEL_WIDTH = 360;
/** The least that the panels leave to the notes. */
export const NOTES_MIN = 400;

/** `tabs`: one view at a time; `shared`: the panels take turns in one column; `columns`: each has its own. */
export type PanelMode = 'tabs' | 'shared' | 'columns';

export function panelMode(width: number, open: readonly PanelId[]): PanelMode {
  if (width - PANEL_WIDTH < NOTES_MIN) return 'tabs';
  return width - PANEL_WIDTH * open.length >= NOTES_MIN ? 'columns' : 'shared';
}

/** The open panels with one more, or one fewer. */
export function toggled(open: readonly PanelId[], panel: PanelId): PanelId[] {
  if (open.includes(panel)) return open.filter((each) => each !== panel);
  return PANELS.filter((each) => each === panel || open.includes(each));
}

export function isPanels(value: unknown): value is readonly PanelId[] {
  return Array.isArray(value) && value.every((each) => PANELS.includes(each));
}

export interface Panels {
  open: readonly PanelId[];
  /** The one in front where they share a column. */
  focus: PanelId | undefined;
  show: (panel: PanelId) => void;
  toggle: (panel: PanelId) => void;
}

export function usePanels(): Panels {
  const [open, setOpen] = usePersisted<readonly PanelId[]>('noriva.sessions.panels', PANELS, isPanels);
  const [front, setFront] = useState<PanelId>();
  return {
    open,
    focus: front !== undefined && open.includes(front) ? front : open[0],
    show: setFront,
    toggle(panel) {
      if (!open.includes(panel)) setFront(panel);
      setOpen(toggled(open, panel));
    },
  };
}
