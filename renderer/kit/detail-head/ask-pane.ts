import { createContext, useContext, useEffect } from 'react';
import type { ReferenceKind } from '../../../main/conversation/message/item-reference.ts';

/** The pane beside a screen that holds a conversation: what opens it names it as what it controls. */
export const COMPANION_PANE_ID = 'companion-pane';

/** An item that a question can be about. */
export interface AskItem {
  kind: ReferenceKind | 'automation';
  id: string;
  title: string;
  /** What is known of a file besides its name. */
  file?: { storedName?: string; mimeType?: string; size?: number };
}

/** How a screen and the pane beside it know of each other. The window's frame provides it. */
export interface AskPane {
  /** What the open pane is about. */
  about?: AskItem;
  /** Told which item the screen shows, or that it shows none any more. */
  shown: (item?: AskItem) => void;
}

export const AskPaneContext = createContext<AskPane | undefined>(undefined);

/** Tells the pane that the item is on screen. The answer is whether the pane is about that very item. */
export function useAskPill(item?: AskItem): boolean {
  const pane = useContext(AskPaneContext);
  const shown = pane?.shown;
  const { kind, id, title } = item ?? {};

  useEffect(() => {
    if (!shown || !kind || id === undefined || title === undefined) return;
    shown({ kind, id, title });
    return () => shown();
  }, [shown, kind, id, title]);

  return sameItem(pane?.about, item);
}

export function sameItem(
  one: Pick<AskItem, 'kind' | 'id'> | undefined,
  other: Pick<AskItem, 'kind' | 'id'> | undefined,
): boolean {
  return one !== undefined && one.kind === other?.kind && one.id === other.id;
}
