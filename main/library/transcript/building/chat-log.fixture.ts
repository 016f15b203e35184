/*
 * Builds small chat logs for the transcript tests. The helpers for messages, replies, calls and
 * results return bare event fields, and `log` turns a list of them into events with ids, a shared
 * run and rising times.
 */
import type { StoredRecord } from '../../../base/values/stored-values.ts';
import { event } from '../../../conversation/events/log.fixture.ts';
import { NORIVA_AUTHOR, type SessionEvent } from '../../../conversation/events/session-event.ts';

export const TASK = '0198c5a0-0000-7000-8000-000000000001';

/**
 * A count above 59 rolls over into the minutes, so `second(41)` ends in 10:00:41 and `second(61)`
 * in 10:01:01.
 */
export const second = (count: number) => new Date(Date.UTC(2026, 2, 1, 10, 0, count)).toISOString();

/** Events of one run unless they say otherwise, named "e0", "e1" … and a second apart. */
export function log(...events: StoredRecord[]): SessionEvent[] {
  // The given fields are spread last, so an event can set its own `invocationId` or `timestamp`,
  // while its default id still follows its place.
  return events.map((fields, place) =>
    event({ id: `e${place}`, invocationId: 'run', timestamp: second(place), ...fields }),
  );
}

export const user = (text: string, customMetadata: StoredRecord = {}) => ({
  author: 'user',
  content: { role: 'user', parts: [{ text }] },
  customMetadata,
});

const model = (part: StoredRecord, customMetadata: StoredRecord) => ({
  author: NORIVA_AUTHOR,
  content: { role: 'model', parts: [part] },
  customMetadata,
});

export const reply = (text: string, metadata: StoredRecord = {}) => model({ text }, metadata);

export const call = (
  id: string,
  name = 'memory_search',
  args: StoredRecord = { query: id },
  metadata: StoredRecord = {},
) => model({ functionCall: { id, name, args } }, metadata);

export const result = (id: string, name = 'memory_search', response: StoredRecord = { status: 'ok' }) =>
  model({ functionResponse: { id, name, response } }, {});
