/** The log of each session: what was said in a recording, written in a chat, and done by an agent. */
import { randomUUID } from 'node:crypto';
import { listOf, recordOf, type StoredRecord } from '../../../../main/base/values/stored-values.ts';
import {
  eventText,
  isUserAuthor,
  NORIVA_AUTHOR,
  type SessionEvent,
  turnMetadata,
} from '../../../../main/conversation/events/session-event.ts';
import { providerName } from '../../../../main/conversation/threads/agent-providers.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { putRow, rowWith } from '../rows.ts';
import { changeSession, sessionOf } from './sessions.ts';

export const eventsRoutes = {
  'GET /sessions/events/{sessionId}': (call) => {
    const { id } = sessionOf(call, call.path.sessionId);
    // Times are compared as text. An event stamped exactly at the reader's mark is not sent again,
    // and one without an update time is never sent.
    const events = eventsOf(call, id).filter(({ updateTime = '' }) => updateTime > call.query.lastSyncTime);
    // Several lines can stem from one transcription, so its id is listed once; lines without an id
    // add nothing.
    const transcribed = events.filter(isTranscribed).flatMap(({ invocationId }) => invocationId ?? []);
    return {
      events,
      transcriptionInvocationIds: [...new Set(transcribed)],
      syncHighWaterMark: call.account.changedAt,
    };
  },

  'PUT /sessions/events/feedback': (call) => {
    const { sessionId, taskId, rating, ...reasons } = call.body;
    // A task can have several replies in the log, and the newest one takes the rating.
    const reply = eventsOf(call, sessionId).findLast(
      (event) => !isUserAuthor(event.author) && taskOf(event) === taskId,
    );
    if (!reply) throw new Refusal(404, 'reply_not_found');
    // The old feedback is taken out first. A new rating therefore replaces its reasons as well,
    // and an empty rating withdraws the feedback.
    const { feedback: _, ...metadata } = reply.customMetadata ?? {};
    const customMetadata = rating ? { ...metadata, feedback: { rating, ...reasons } } : metadata;
    // Changing the event stamps it anew, so that readers get the rating with their next sync.
    const { updateTime = '' } = changeEvent(call, sessionId, reply.id, { customMetadata });
    return { eventId: reply.id, customMetadata, eventUpdateTime: updateTime };
  },
} satisfies Partial<Routes>;

/**
 * Hands out the account's own array, not a copy, and starts an empty one for a session without a
 * log. Adding and changing events rely on this, so a caller must not sort or cut it.
 */
export function eventsOf({ account }: Asked, sessionId: string): SessionEvent[] {
  account.events[sessionId] ??= [];
  return account.events[sessionId];
}

export function isTranscribed({ customMetadata }: SessionEvent): boolean {
  return customMetadata?.type === 'audio_transcription';
}

/** The task that a reply belongs to, as the product AI's queue or an agent's computer names it. */
function taskOf(event: SessionEvent): unknown {
  // The turn's own task comes first; the others are used only when it names none.
  return turnMetadata(event)?.taskId ?? event.customMetadata?.queueTaskId ?? event.invocationId;
}

export type NewEvent = Pick<SessionEvent, 'author'> & Partial<SessionEvent>;

/**
 * The id and the time are defaults that the event may bring itself, but the update time is always
 * the stamp. An event with an id that is already in the log replaces the one there.
 */
export function addEvent(asked: Asked, sessionId: string, event: NewEvent): SessionEvent {
  const time = asked.stamp();
  const added = putRow(eventsOf(asked, sessionId), {
    id: randomUUID(),
    timestamp: time,
    ...event,
    updateTime: time,
  });
  changeSession(asked, sessionId, { hasEvents: true });
  return added;
}

export function changeEvent(
  asked: Asked,
  sessionId: string,
  id: string,
  changes: Partial<SessionEvent>,
): SessionEvent {
  // An unknown id is refused with a 404 before anything is written. The changed event is a new
  // object in the old place.
  const events = eventsOf(asked, sessionId);
  return putRow(events, { ...rowWith(events, id), ...changes, updateTime: asked.stamp() });
}

/** A message says which others it quotes. The log has their words, too. */
export function withQuotedWords(asked: Asked, composition: unknown): StoredRecord | undefined {
  if (!composition) return undefined;
  // Details found in the log win over those sent with a quote. A quote whose message is not found
  // stays as it came.
  const { quotes, ...rest } = recordOf(composition);
  return {
    ...rest,
    quotes: listOf(quotes).map((quote) => ({ ...recordOf(quote), ...quotedIn(asked, quote) })),
  };
}

function quotedIn({ account }: Asked, quote: unknown) {
  const { sessionId, messageId } = recordOf(quote);
  // Looks into the logs directly, so that a quote from an unknown session does not start a log
  // there. The message may be named by the event's id or by its turn's.
  const event = account.events[`${sessionId}`]?.find(
    (each) => each.id === messageId || turnMetadata(each)?.messageId === messageId,
  );
  if (!event) return undefined;
  const name = event.author === NORIVA_AUTHOR ? 'Noriva' : providerName(event.author);
  return { author: isUserAuthor(event.author) ? 'The user' : name, text: eventText(event.content) };
}

/** A text by the user or, with the role "model", by whoever answers. */
export function words(text: string, role: 'user' | 'model' = 'user'): StoredRecord {
  return { role, parts: [{ text }] };
}
