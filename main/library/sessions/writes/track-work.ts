import { orNothing } from '../../mirror/scope.ts';

/** Lets others wait for the work on a session that began last. */
export function trackWork() {
  const underWay = new Map<string, Promise<unknown>>();
  return {
    begin<Result>(sessionIds: readonly string[], work: Promise<Result>): Promise<Result> {
      const tracked = work.finally(() => {
        for (const id of sessionIds) if (underWay.get(id) === tracked) underWay.delete(id);
      });
      for (const id of sessionIds) underWay.set(id, tracked);
      return tracked;
    },
    /** Never fails. */
    async ended(sessionId: string): Promise<void> {
      await orNothing(underWay.get(sessionId));
    },
  };
}
