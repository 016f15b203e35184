/** What a scroller tells to everything inside it. */
import { createContext, use, useLayoutEffect } from 'react';

export interface ScrollerEnd {
  /** The end was on screen when it was last measured. */
  shown: boolean;
  /** Whether it is right now. */
  now: () => boolean;
}

export const AtEnd = createContext<ScrollerEnd>({ shown: false, now: () => false });

/** Apart from `AtEnd`, so that a feed isn't drawn again whenever its reader leaves the end. */
export const RememberHistory = createContext<() => void>(() => {});

/** Runs before the scroller hears of the drawn rows, so that stored history is never taken for a message just sent. */
export function useChatHistoryReady(chatId: string | undefined, ready: boolean) {
  const rememberHistory = use(RememberHistory);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another chat has another history
  useLayoutEffect(() => {
    if (ready) rememberHistory();
  }, [chatId, ready, rememberHistory]);
}
