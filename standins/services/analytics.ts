/** The analytics service. It keeps every event that arrives, and takes none that doesn't tell whose it is. */
import { z } from 'zod';
import { ANALYTICS_PROJECT } from '../../main/shell/analytics/analytics-project.ts';
import { createRouter, Refusal, type Router } from './server/router.ts';

/**
 * Members beyond these are dropped from what is kept, as a plain zod object does. A nested value
 * or null among the properties makes the whole event fail.
 */
const Event = z.object({
  api_key: z.literal(ANALYTICS_PROJECT.key),
  event: z.string(),
  distinct_id: z.string().min(1),
  timestamp: z.iso.datetime().optional(),
  properties: z.record(z.string(), z.union([z.string(), z.number(), z.boolean()])),
});
export type ReceivedEvent = z.infer<typeof Event>;

export interface AnalyticsService {
  router: Router;
  /** Oldest first. */
  events: ReceivedEvent[];
}

export function createAnalyticsService(): AnalyticsService {
  const router = createRouter((status, detail) => Response.json(detail, { status }));
  const events: ReceivedEvent[] = [];

  router.route('POST', '/capture', async (request) => {
    // A failed parse has no data, so a missing event means a wrong shape. A body that isn't JSON
    // throws here already and never reaches the refusal.
    const { data: event } = Event.safeParse(await request.json());
    if (!event) throw new Refusal(400, 'invalid_event');
    events.push(event);
    return Response.json({ status: 'ok' });
  });

  return { router, events };
}
