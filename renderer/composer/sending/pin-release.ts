import { createContext, use } from 'react';

/** Provided by the scroller of the conversation that a composer stands in. */
export const PreparePinRelease = createContext<() => () => void>(() => () => {});

/** Call what it gives just before a message goes to other threads, and what that answers once it has gone. */
export function usePreparePinRelease(): () => () => void {
  return use(PreparePinRelease);
}
