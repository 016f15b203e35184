import { createContext, use } from 'react';
import { ThreadChipContext } from '../../../conversation/messages/threads/thread-chip.tsx';
import type { CardMakers, FeedInputs } from '../feed-inputs.ts';
import type { HandoffPlace } from '../rules/handoff-places.ts';

/** What is the same for every row of a chat. It hardly ever changes: all rows are drawn again when it does. */
export interface RowSetting
  extends Pick<FeedInputs, 'proposals' | 'replyDraft' | 'onOpenMemory' | 'onOpenThread'> {
  chatId: string;
  title?: string;
  onToggleFold: (foldId: string) => void;
}

/** What changes more often is read by the few parts of rows that show it. */
export interface FeedCards extends CardMakers {
  places: ReadonlyMap<string, HandoffPlace>;
  sentTo: ReadonlySet<string>;
}

export const FeedCardsContext = createContext<FeedCards | undefined>(undefined);

export function useFeedCards(): FeedCards {
  return inFeed(use(FeedCardsContext));
}

export function useThreadChips() {
  return inFeed(use(ThreadChipContext));
}

function inFeed<Value>(value: Value | undefined): Value {
  if (value === undefined) throw new Error('A row of a chat is drawn outside its feed.');
  return value;
}
