import { createContext, use } from 'react';

/** Provided by the scroller of the conversation that a composer stands in. */
export const PreparePinRelease = createContext<() => () => void>(() => () => {});

/**
 * Once a message has gone to other threads, this view lets go of the one that it holds at its top. Call the function
 * that this gives just before the message goes, and what that answers once it has gone.
 */
export function usePreparePinRelease(): () => () => void {
  return use(PreparePinRelease);
}
