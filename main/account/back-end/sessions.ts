/** Recordings and chats, what was said in them, and the account's main chat. */
import type { StoredRecord } from '../../base/values/stored-values.ts';
import type { ReplyRating } from '../../conversation/events/reply-rating.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import type { MainChat } from '../../library/records/main-chat.ts';
import type { SessionSharePatch } from '../../library/records/session-share.ts';
import type { ClockProbe, ClockReceipt } from '../core-usage/page-records.ts';
import { del, get, given, nothing, post, put, whole } from './operation.ts';

/** The sync mark that asks for everything. */
export const SYNC_FROM_START = '1970-01-01T00:00:00.000Z';
const TIMELINE_DEADLINE_MS = 15_000;

export interface SessionPage {
  sessions: SessionRecord[];
  /** How far each session was read, on any device. */
  reads?: { sessionId: string; readThrough: string }[];
  syncHighWaterMark: string;
  nextCursor?: string;
}

export interface EventPage {
  /** The events that changed since the mark that was sent. */
  events: SessionEvent[];
  /** Answers to questions that were transcribed anew: their earlier events are gone. */
  transcriptionInvocationIds?: string[];
  syncHighWaterMark?: string;
}

export interface RecordingDraft {
  title: string;
  description: string;
  audioId: string;
  /** Milliseconds. */
  startTime: number;
  durationMillis: number;
  /** The back end makes one session for it, however often it is asked. */
  idempotencyKey: string;
  /** Takes over the session that a live meeting made, and makes none. */
  adoptOnly?: boolean;
}

export interface LiveSessionDraft {
  title: string;
  description: string;
  idempotencyKey: string;
}

export interface SessionShare extends StoredRecord {
  url: string;
  transcript: boolean;
  audio: boolean;
}

export interface TimelineReceipt {
  acceptedEventIds: string[];
  rejectedEventIds: string[];
  clockProbe?: ClockReceipt;
}

export const sessions = {
  syncSessions: get(
    '/sessions/sync',
    (lastSyncTime: string, cursor?: string) => ({
      query: { lastSyncTime, limit: '100', ...given({ cursor }) },
    }),
    whole<SessionPage>,
  ),
  getSession: get(
    '/sessions/{sessionId}',
    (sessionId: string) => ({ path: { sessionId } }),
    whole<SessionRecord>,
  ),
  createChatSession: post(
    '/sessions',
    (idempotencyKey: string, parent?: string, chatId?: string) => ({
      body: {
        ...given({ parent, id: chatId }),
        title: chatTitle(),
        description: CHAT_DESCRIPTION,
        numOfSpeakers: 1,
        sessionType: 'chat',
        device_recording_key: idempotencyKey,
      },
    }),
    whole<SessionRecord>,
  ),
  createRecordingSession: post(
    '/sessions',
    ({ title, description, idempotencyKey, adoptOnly, ...audio }: RecordingDraft) => ({
      body: {
        title,
        description,
        numOfSpeakers: 16,
        audioFiles: [audio],
        sessionType: 'recording',
        device_recording_key: idempotencyKey,
        ...given({ adopt_only: adoptOnly }),
      },
    }),
    whole<SessionRecord>,
  ),
  createLiveSession: post(
    '/sessions',
    ({ title, description, idempotencyKey }: LiveSessionDraft) => ({
      body: {
        title,
        description,
        numOfSpeakers: 16,
        sessionType: 'recording',
        device_recording_key: idempotencyKey,
      },
    }),
    whole<SessionRecord>,
  ),
  renameSession: put(
    '/sessions/{sessionId}',
    (sessionId: string, title: string) => ({ path: { sessionId }, body: { title } }),
    whole<SessionRecord>,
  ),
  /** Takes a thread out of the conversation it was started from. */
  detachSession: put(
    '/sessions/{sessionId}',
    (sessionId: string) => ({ path: { sessionId }, body: { detached: true } }),
    whole<SessionRecord>,
  ),
  markRead: put(
    '/sessions/{sessionId}/read',
    (sessionId: string, through: string) => ({ path: { sessionId }, body: { through } }),
    whole<{ readThrough?: string }>,
  ),
  shareSession: put(
    '/sessions/{sessionId}/share',
    (sessionId: string, body: SessionSharePatch) => ({ path: { sessionId }, body }),
    whole<SessionShare>,
  ),
  stopSharing: del('/sessions/{sessionId}/share', (sessionId: string) => ({ path: { sessionId } }), nothing),
  listEvents: get(
    '/sessions/events/{sessionId}',
    (sessionId: string, lastSyncTime: string = SYNC_FROM_START) => ({
      path: { sessionId },
      query: { lastSyncTime },
    }),
    whole<EventPage>,
  ),
  setReplyFeedback: put(
    '/sessions/events/feedback',
    (sessionId: string, taskId: string, rating?: ReplyRating) => ({
      body: { sessionId, taskId, rating: rating?.rating ?? null, ...complaintOf(rating) },
    }),
    whole<{ eventId: string; customMetadata: StoredRecord; eventUpdateTime: string }>,
  ),
  recordingTimeline: post(
    '/sessions/recording-timeline/events',
    (events: readonly object[], clockProbe?: ClockProbe, expectedGeneration?: number) => ({
      body: { events, ...given({ clockProbe }) },
      expectedGeneration,
      deadlineMs: TIMELINE_DEADLINE_MS,
    }),
    whole<TimelineReceipt>,
  ),
  writeLiveSession: put(
    '/sessions/{sessionId}/live',
    (sessionId: string, body: object) => ({ path: { sessionId }, body }),
    whole<StoredRecord | undefined>,
  ),
  putYourNotes: put(
    '/sessions/{sessionId}/your-notes',
    (sessionId: string, text: string) => ({ path: { sessionId }, body: { text } }),
    nothing,
  ),
  updateSummaryFromYourNotes: post(
    '/sessions/{sessionId}/your-notes/summary',
    (sessionId: string) => ({ path: { sessionId } }),
    nothing,
  ),
  requestTranscription: post(
    '/sessions/transcription',
    (sessionId: string, audioId: string, locale: string, onlyIfNotTranscribed: boolean) => ({
      body: { sessionId, audioId, locale, onlyIfNotTranscribed },
    }),
    whole<{ alreadyTranscribed?: boolean }>,
  ),
  requestAutoTranscription: post(
    '/sessions/transcription/auto',
    (sessionId: string, audioId: string) => ({ body: { sessionId, audioId } }),
    nothing,
  ),
};

export const mainChat = {
  ensureMainChat: post(
    '/sessions/main-chat',
    () => ({}),
    whole<{ session: SessionRecord; mainChat?: MainChat }>,
  ),
  setMainChat: put(
    '/sessions/main-chat',
    /** Refused when the main chat is another than `ifMainChat` by now. */
    (sessionId: string, ifMainChat?: string) => ({ body: { sessionId, ...given({ ifMainChat }) } }),
    whole<{ mainChat: MainChat; previous?: unknown; changed: boolean }>,
  ),
  reportConversation: put(
    '/sessions/main-chat/ring-target',
    (deviceId: string, activity: object) => ({ body: { deviceId, activity } }),
    (answer: { ringTarget?: StoredRecord | null }) => answer.ringTarget,
  ),
};

/** What a bad rating says of its reason. A good one says nothing. */
function complaintOf(rating: ReplyRating | undefined) {
  if (rating?.rating !== 'down') return {};
  const { reason, comment, allowReview } = rating;
  return { ...given({ reason, comment }), allowReview };
}

export const CHAT_DESCRIPTION = 'Noriva AI';

/** Canada writes dates as ISO does, which reads the same in every language that the title may be met in. */
export function chatTitle(now: Date = new Date()): string {
  return `Noriva AI Chat ${now.toLocaleDateString('en-CA')}`;
}

/** A new chat as it is listed while its creation is still on its way. */
export function localChatRecord(id: string, parent?: string, now: Date = new Date()): SessionRecord {
  return {
    id,
    sessionType: 'chat',
    title: chatTitle(now),
    description: CHAT_DESCRIPTION,
    state: { localOnly: true, ...given({ parent }) },
    createTime: now.toISOString(),
    updateTime: now.toISOString(),
    hasEvents: true,
  };
}

/** The mark from which the next reading of a session's events may go on, when it has the form of one. */
export function resumeMark(mark: unknown): string | undefined {
  const isMark = typeof mark === 'string' && /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/.test(mark);
  return isMark ? mark : undefined;
}
