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
export const RememberHistory = createContext<(sent?: { taskId?: string }) => void>(() => {});

/**
 * Runs with every drawing, before the scroller hears of the drawn rows, so that what was read is never taken for a message
 * just sent.
 */
export function useChatHistoryReady(sent?: { taskId?: string }) {
  const rememberHistory = use(RememberHistory);
  useLayoutEffect(() => rememberHistory(sent));
}
