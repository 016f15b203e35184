/**
 * What pages may report of how the application is used. The core takes nothing on trust: each event is written
 * down here with every value that it may carry, and whatever else a page sends goes no further.
 */
import { z } from 'zod';

const id = z.string().regex(/^[A-Za-z0-9_-]{1,128}$/);
const flag = z.boolean();
const countBucket = z.enum(['0', '1_9', '10_49', '50_199', 'gte_200']);
const itemType = z.enum(['todo', 'ask', 'flag', 'proposal', 'automation', 'share', 'other']);
const contentSurface = z.enum(['transcript', 'summary']);
const dwellMs = z.number().min(0).max(3_600_000);

const event = <Name extends string, Shape extends z.core.$ZodLooseShape>(name: Name, shape: Shape) =>
  z.object({ event: z.literal(name), properties: z.object(shape) });

const pageEvent = z.discriminatedUnion('event', [
  event('inbox.list_viewed', {
    surface: z.literal('desktop'),
    entry: z.literal('other').optional(),
    view: z.literal('list').optional(),
    open_bucket: countBucket.optional(),
    overdue_bucket: countBucket.optional(),
    sort: z.enum(['due', 'priority', 'added', 'custom']).optional(),
    grouped: flag.optional(),
  }),
  event('inbox.item_completed', { type: itemType, was_running: flag, operation_id: id }),
  event('inbox.item_dismissed', {
    type: itemType,
    operation_id: id,
    origin: z.enum(['summary', 'reextract', 'routed', 'automation', 'manual', 'tool', 'unknown']),
    age_bucket: z.enum(['lt_1d', '1_7d', '7_30d', 'gte_30d']).optional(),
    overdue: flag,
    had_due: flag,
    was_running: flag,
    batch_size: z.int().min(1),
  }),
  event('session_detail.tab_selected', {
    session_id: id,
    surface: z.enum(['notes', 'chat', 'follow_ups']),
    source: z.literal('tab_bar'),
  }),
  event('content.dwell', {
    session_id: id,
    surface: contentSurface,
    duration_ms: dwellMs,
    active_duration_ms: dwellMs,
    duration_bucket: z.enum(['lt_3s', '3_10s', '10_30s', '30_120s', 'gte_120s']),
    engaged: flag,
    scrolled: z.literal(false),
  }),
  event('activation.transcript_viewed', { session_id: id }),
  event('activation.ai_reply_viewed', { taskId: id }),
  event('noriva_ai.panel_opened', { screen_visit_id: id }),
  event('recording.detail_viewed', { session_id: id, detail_visit_id: id.optional() }),
  event('content.impression', { session_id: id, surface: contentSurface }),
  event('content.engaged', { session_id: id, surface: contentSurface, via: z.literal('dwell') }),
  event('recording.playback_started', { session_id: id, playback_session_id: id, resumed: flag }),
  event('recording.playback_completed', {
    session_id: id,
    playback_session_id: id,
    listened_duration_ms: z.number().positive(),
    completion_ratio: z.number().min(0.9).max(1),
    completion_rule_version: z.literal('union90_v1'),
  }),
  event('recording.shared', {
    session_id: id,
    share_stage: z.literal('completed'),
    share_type: z.literal('copy_link'),
  }),
  event('recording.exported', {
    session_id: id,
    kind: z.enum(['transcript', 'summary', 'audio']),
    completion_stage: z.literal('completed'),
  }),
]);

export type ProductObservation = z.infer<typeof pageEvent>;

/** The properties that each page event may carry, in the order in which they are sent. */
export const PAGE_EVENT_PROPERTIES = Object.fromEntries(
  pageEvent.options.map(({ shape: { event, properties } }) => [event.value, Object.keys(properties.shape)]),
);

/** What a page observed, with nothing else in it; nothing when any of it is wrong. */
export function productObservation(input: unknown): ProductObservation | undefined {
  const { data: observation } = pageEvent.safeParse(input);
  if (observation?.event !== 'content.dwell') return observation;
  const { duration_ms, active_duration_ms } = observation.properties;
  return duration_ms === active_duration_ms ? observation : undefined;
}
