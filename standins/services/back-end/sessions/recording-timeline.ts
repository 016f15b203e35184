/** What pages and core observe of the product's use. An event is counted once, however often it arrives. */
import { z } from 'zod';
import type { Routes } from '../call.ts';

/**
 * Only these three fields are checked; whatever else an event brings is kept with it.
 */
const Observation = z.looseObject({ eventId: z.string(), kind: z.string(), occurredAtMs: z.number() });
export type Observation = z.infer<typeof Observation>;

const Named = z.object({ eventId: z.string() });

export const recordingTimelineRoutes = {
  'POST /sessions/recording-timeline/events': ({ account, body, now }) => {
    const acceptedEventIds: string[] = [];
    const rejectedEventIds: string[] = [];
    for (const event of body.events) {
      const { data: observation } = Observation.safeParse(event);
      if (observation) account.observations[observation.eventId] = observation;
      // A rejected event still needs a text as its id, since the answer lists it by that; without
      // one the parse throws and ends the request.
      (observation ? acceptedEventIds : rejectedEventIds).push(Named.parse(event).eventId);
    }
    // A probe gets its id back with the server's time; without one, the answer has no such field.
    const { clockProbe } = body;
    return {
      acceptedEventIds,
      rejectedEventIds,
      ...(clockProbe && { clockProbe: { probeId: clockProbe.probeId, serverAtMs: now } }),
    };
  },
} satisfies Partial<Routes>;
