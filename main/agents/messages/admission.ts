/**
 * The order in which the messages of one conversation are posted: each after the one admitted before it was taken
 * or has given up. A message that failed holds back no other, and a second post of one joins the place of the first.
 */
import { type Deferred, deferred } from '../../base/deferred.ts';

interface Place {
  after: Promise<void> | undefined;
  tries: number;
  settlement: Deferred<void>;
}

export interface Admission {
  /** Makes the attempt when it is the turn of this key. */
  admit: <Outcome extends { taken: boolean }>(
    sessionId: string,
    key: string,
    attempt: () => Promise<Outcome>,
  ) => Promise<Outcome>;
}

export function createAdmission(): Admission {
  const admitting = new Map<string, Promise<void>>();
  const places = new Map<string, Place>();

  function newPlace(sessionId: string, key: string): Place {
    const place = { after: admitting.get(sessionId), tries: 0, settlement: deferred() };
    const { promise } = place.settlement;
    places.set(key, place);
    admitting.set(sessionId, promise);
    void promise.then(() => admitting.get(sessionId) === promise && admitting.delete(sessionId));
    return place;
  }

  return {
    async admit(sessionId, key, attempt) {
      const place = places.get(key) ?? newPlace(sessionId, key);
      place.tries += 1;
      try {
        await place.after;
        const outcome = await attempt();
        if (outcome.taken) place.settlement.resolve();
        return outcome;
      } finally {
        place.tries -= 1;
        if (place.tries === 0) {
          place.settlement.resolve();
          places.delete(key);
        }
      }
    },
  };
}
