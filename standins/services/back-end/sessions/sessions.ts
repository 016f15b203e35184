/** Recordings and chats: their rows, how far they were read, and the links that show them to others. */
import { randomUUID } from 'node:crypto';
import type { SessionShare } from '../../../../main/account/back-end/sessions.ts';
import type { StoredRecord } from '../../../../main/base/values/stored-values.ts';
import { compareTexts } from '../../../../main/base/values/text.ts';
import type { SessionRecord } from '../../../../main/conversation/events/session-record.ts';
import { preview } from '../../../../main/library/records/mapping/preview.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { changeFile } from '../library/files.ts';
import { dropRow, pulledPage, putRow, rowWith } from '../rows.ts';

export interface StoredSession extends SessionRecord {
  readonly title: string;
  readonly description: string;
  readonly sessionType: 'recording' | 'chat';
  readonly createTime: string;
  readonly updateTime: string;
  readonly state: SessionState;
}

export interface SessionState extends StoredRecord {
  readonly audioProfiles?: { readonly [audioId: string]: AudioProfile };
  readonly live?: LiveState;
  readonly share?: SessionShare;
  readonly summaryArtifact?: { readonly fileId: string; readonly generatedAt: string };
  readonly root?: string;
}

export interface AudioProfile {
  readonly status: 'pending' | 'submitted' | 'transcribing' | 'success' | 'failed' | 'limit_exceeded';
  /** Milliseconds of the epoch. */
  readonly startTime: number;
  readonly durationMillis: number;
  readonly detectedSpeechDurationMillis?: number;
  readonly failureReason?: string;
  /** Whoever recorded it. */
  readonly userId?: string;
}

/** What a meeting reports while it goes on, and how it ended. */
export interface LiveState extends StoredRecord {
  readonly endedAt?: string;
  /** "at_end" when the computer keeps the lines until then. */
  readonly lines?: 'at_end';
  readonly superseded?: true;
}

export const sessionsRoutes = {
  'GET /sessions/sync': (call) => {
    const { account, query } = call;
    const { page, mark, nextCursor } = pulledPage(call, account.sessions, {
      placeOf: ({ updateTime, id }) => ({ time: updateTime, id }),
      since: query.lastSyncTime,
      cursor: query.cursor,
      limit: Number(query.limit),
    });
    const reads = Object.entries(account.reads).map(([sessionId, readThrough]) => ({
      sessionId,
      readThrough,
    }));
    return { sessions: page, ...(!query.cursor && { reads }), syncHighWaterMark: mark, nextCursor };
  },

  'GET /sessions/{sessionId}': (call) => sessionOf(call, call.path.sessionId),

  /** A device asks with a key of its own: whatever became of its first request, there is one session for it. */
  'POST /sessions': (call) => {
    const { account, body } = call;
    const known = account.made[`session ${body.device_recording_key}`];
    const isOnlyAdopted = 'adopt_only' in body && body.adopt_only;
    if (!known && isOnlyAdopted) throw new Refusal(404, 'SESSION_NOT_FOUND');
    const session = known ? sessionOf(call, known) : addSession(call, startOf(call, body));
    account.made[`session ${body.device_recording_key}`] = session.id;
    return 'audioFiles' in body ? linkAudio(call, session.id, body.audioFiles) : session;
  },

  'PUT /sessions/{sessionId}': (call) => {
    const { body, path } = call;
    if ('title' in body) return changeSession(call, path.sessionId, { title: body.title });
    return changeState(call, path.sessionId, { detached: body.detached });
  },

  'POST /sessions/batch-delete': (call) => ({
    results: call.body.sessionIds.map((sessionId) => ({ sessionId, status: deleteSession(call, sessionId) })),
  }),

  /** The furthest place that any device has read to. */
  'PUT /sessions/{sessionId}/read': (call) => {
    const { id } = sessionOf(call, call.path.sessionId);
    const { reads } = call.account;
    const held = reads[id] ?? '';
    reads[id] = compareTexts(call.body.through, held) > 0 ? call.body.through : held;
    return { readThrough: reads[id] };
  },

  'PUT /sessions/{sessionId}/share': (call) => {
    const { id, state } = sessionOf(call, call.path.sessionId);
    if (call.account.locked.includes(id)) throw new Refusal(403, 'not_owner');
    const audioOffered = Object.keys(state.audioProfiles ?? {}).length > 0;
    if (call.body.audio && !audioOffered) throw new Refusal(422, 'AUDIO_NOT_OFFERED');
    const link = { url: `https://noriva.example/s/${id.slice(0, 8)}`, transcript: true, audio: false };
    const share = { ...link, ...state.share, ...call.body, audioOffered };
    changeState(call, id, { share });
    return share;
  },

  'DELETE /sessions/{sessionId}/share': (call) => {
    changeState(call, call.path.sessionId, { share: undefined });
  },
} satisfies Partial<Routes>;

export function sessionOf({ account }: Asked, id: string): StoredSession {
  return rowWith(account.sessions, id, 'SESSION_NOT_FOUND');
}

export type NewSession = Pick<StoredSession, 'title' | 'sessionType'> & Partial<StoredSession>;

export function addSession({ account, stamp }: Asked, session: NewSession): StoredSession {
  const time = stamp();
  return putRow(account.sessions, {
    id: randomUUID(),
    description: '',
    createTime: time,
    hasEvents: false,
    state: {},
    ...session,
    updateTime: time,
  });
}

export function changeSession(asked: Asked, id: string, changes: Partial<StoredSession>): StoredSession {
  const session = sessionOf(asked, id);
  return putRow(asked.account.sessions, { ...session, ...changes, updateTime: asked.stamp() });
}

const NAME_CHARS = 40;

/** A thread is called by its first words, until somebody names it. */
export function nameByWords(asked: Asked, id: string, text: string): void {
  const title = preview(text.replace(/@\[\w+:[^\]]+\]/g, ''), NAME_CHARS);
  if (title) changeSession(asked, id, { title });
}

export function changeState(asked: Asked, id: string, changes: SessionState): StoredSession {
  const session = sessionOf(asked, id);
  const state = { ...session.state, ...changes };
  return putRow(asked.account.sessions, { ...session, state, updateTime: asked.stamp() });
}

interface SessionStart {
  title: string;
  description: string;
  sessionType: string;
  id?: string;
  parent?: string;
}

function startOf(
  { account }: Asked,
  { title, description, sessionType, id, parent }: SessionStart,
): NewSession {
  const isTaken = account.sessions.some((session) => session.id === id);
  const start = account.sessions.find((session) => session.id === parent);
  return {
    title,
    description,
    sessionType: sessionType === 'chat' ? 'chat' : 'recording',
    // An id that is taken already gets the chat another one.
    ...(id && !isTaken && { id }),
    state: start ? { parent: start.id, root: start.state.root ?? start.id } : {},
  };
}

export interface LinkedAudio {
  audioId: string;
  startTime: string | number;
  durationMillis: number;
}

export function linkAudio(asked: Asked, id: string, audio: readonly LinkedAudio[]): StoredSession {
  const recordings = asked.account.files.filter((file) => audio.some(({ audioId }) => audioId === file.id));
  for (const recording of recordings) changeFile(asked, recording.id, { sessionId: id });
  const { audioProfiles } = sessionOf(asked, id).state;
  const linked = audio.map(({ audioId, startTime, durationMillis }): [string, AudioProfile] => [
    audioId,
    audioProfiles?.[audioId] ?? {
      userId: asked.person.id,
      status: 'pending',
      startTime: new Date(startTime).getTime(),
      durationMillis,
    },
  ]);
  return changeState(asked, id, { audioProfiles: { ...audioProfiles, ...Object.fromEntries(linked) } });
}

function deleteSession({ account, stamp }: Asked, id: string): number {
  if (account.locked.includes(id)) return 403;
  if (!dropRow(account.sessions, id)) return 404;
  delete account.events[id];
  delete account.reads[id];
  delete account.speakers[id];
  account.files = account.files.filter(({ sessionId }) => sessionId !== id);
  stamp();
  return 200;
}
