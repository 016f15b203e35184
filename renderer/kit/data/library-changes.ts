import type { LibraryChange } from '../../../main/library/library-change.ts';

/** Leaves out the steps of a streamed reply: they move nothing in any list. */
export function ofLists({ inThread }: LibraryChange): boolean {
  return !inThread;
}

/** Of the changes inside sessions, only those of this one. */
export function ofSession(sessionId: string): (change: LibraryChange) => boolean {
  return (change) => change.kind !== 'events' || change.sessionId === sessionId;
}
