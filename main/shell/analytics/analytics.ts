/**
 * Tells the product's makers how it is used: a small, fixed vocabulary of events, always for an account and never
 * for somebody unknown. Nothing else in the application talks to the analytics service.
 */
import { type AnalyticsClient, createAnalyticsClient } from './analytics-client.ts';
import { PAGE_EVENT_PROPERTIES, type ProductObservation } from './page-events.ts';

const CORE_EVENT_PROPERTIES = {
  'retention.noriva_chat_reopened': ['visit_ordinal'],
  'retention.session_revisited': ['session_id', 'detail_visit_id', 'visit_ordinal'],
  'app.active_usage': [
    'usage_interval_id',
    'active_seconds',
    'started_at_ms',
    'ended_at_ms',
    'usage_rule_version',
  ],
  'desktop.dictation_completed': ['dictation_id', 'outcome'],
  'desktop.agent_task_completed': ['session_id', 'task_id', 'provider'],
  'noriva_ai.request_failed': ['requestId', 'sessionId', 'taskId', 'latency_ms', 'error_code'],
  'noriva_ai.response_received': ['sessionId', 'taskId', 'requestId', 'response_kind', 'latency_ms'],
  'meeting.recording_uploaded': ['session_id', 'duration_seconds'],
  send_chat_with_ai: ['requestId', 'sessionId', 'taskId', 'entry_point', 'surface', 'is_reply'],
};

export type AnalyticsEvent = ProductObservation['event'] | keyof typeof CORE_EVENT_PROPERTIES;

/** The properties that each event may carry. Any other stays here. */
export const ALLOWLIST: Readonly<Record<string, readonly string[]>> = {
  ...PAGE_EVENT_PROPERTIES,
  ...CORE_EVENT_PROPERTIES,
};

export type Property = string | number | boolean;

export interface Analytics {
  /** Does nothing without an account. The time is that of the event, where it wasn't now. */
  capture: (event: AnalyticsEvent, properties: object, account?: string, timestamp?: number) => void;
  /** Resolves when everything captured has left. */
  shutdown: () => Promise<void>;
}

export interface AnalyticsOptions {
  /** The project to report to. Without one, nothing is ever sent. */
  key?: string;
  endpoint: string;
  /** Added to every event. */
  common: Record<string, Property>;
  fetch: typeof fetch;
}

export function startAnalytics({ key, endpoint, common, fetch }: AnalyticsOptions): Analytics {
  return key ? createAnalytics(createAnalyticsClient({ key, endpoint, fetch }), common) : noAnalytics;
}

export const noAnalytics: Analytics = { capture: () => undefined, shutdown: async () => undefined };

export function createAnalytics(client: AnalyticsClient, common: Record<string, Property>): Analytics {
  return {
    capture(event, properties, account, timestamp) {
      if (!account || !(event in ALLOWLIST)) return;
      client.send({
        event,
        distinctId: account,
        timestamp,
        properties: { ...allowedProperties(event, properties), ...common },
      });
    },
    shutdown: client.flush,
  };
}

export function allowedProperties(event: AnalyticsEvent, properties: object): Record<string, Property> {
  const given = new Map<string, unknown>(Object.entries(properties));
  const allowed: Record<string, Property> = {};
  for (const name of ALLOWLIST[event] ?? []) {
    const value = given.get(name);
    if (isProperty(value)) allowed[name] = value;
  }
  return allowed;
}

function isProperty(value: unknown): value is Property {
  return ['string', 'number', 'boolean'].includes(typeof value);
}
