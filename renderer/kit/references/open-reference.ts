import { createContext } from 'react';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';

/** Shows an item that drawn text mentions. The window's frame provides it around conversations and panes. */
export const OpenReferenceContext = createContext<((reference: ItemReference) => void) | undefined>(
  undefined,
);
