/** What somebody comes to a session for, said before it is opened. It is done once. */
import { createStore, useStore } from '../data/store.ts';

interface Errand {
  sessionId: string;
  about: number;
}

export function createErrand() {
  const waiting = createStore<Errand | undefined>(undefined);
  return {
    give: (sessionId: string, about: number) => waiting.set({ sessionId, about }),

    /** Another one each time that it is given. */
    useWaiting(sessionId: string): Errand | undefined {
      const errand = useStore(waiting);
      return errand?.sessionId === sessionId ? errand : undefined;
    },

    take(sessionId: string): number | undefined {
      const errand = waiting.get();
      if (errand?.sessionId !== sessionId) return undefined;
      waiting.put(undefined);
      return errand.about;
    },
  };
}
