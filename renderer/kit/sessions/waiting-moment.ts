/** A place in a recording from which its session is to play when it opens. It is used once. */
import { createStore, useStore } from '../data/store.ts';

interface Moment {
  sessionId: string;
  atMs: number;
}

const waiting = createStore<Moment | undefined>(undefined);

/** Says at which moment a session is to open, before it is opened. */
export function openAtMoment(sessionId: string, atMs: number) {
  waiting.set({ sessionId, atMs });
}

export function useWaitingMoment(sessionId: string): Moment | undefined {
  const moment = useStore(waiting);
  return moment?.sessionId === sessionId ? moment : undefined;
}

export function takeMoment(sessionId: string): number | undefined {
  const moment = waiting.get();
  if (moment?.sessionId !== sessionId) return undefined;
  waiting.put(undefined);
  return moment.atMs;
}
