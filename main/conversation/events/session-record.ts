import { t } from '../../../catalogs/app-language.ts';
import { instantOf, isoTime } from '../../base/values/instants.ts';
import {
  filledText,
  flagOf,
  isRecord,
  listOf,
  numberOf,
  present,
  recordOf,
  type StoredRecord,
} from '../../base/values/stored-values.ts';
import { isBoolean, isText, wholeRecord } from '../../base/values/whole-record.ts';

/**
 * A session as the back end lists it: a recording, or a chat with the product AI or an agent. Rows are kept
 * whole; reading one makes sure of the fields named here.
 */
export interface SessionRecord {
  readonly id: string;
  /** "recording" or "chat". */
  readonly sessionType?: string;
  readonly title?: string;
  readonly createTime?: string;
  readonly updateTime?: string;
  /** ISO time of the newest reply for the user. */
  readonly replyAt?: string;
  readonly hasEvents?: boolean;
  readonly state?: StoredRecord;
  readonly [field: string]: unknown;
}

const asSession = wholeRecord<SessionRecord>(
  {
    id: isText,
    sessionType: isText,
    title: isText,
    createTime: isText,
    updateTime: isText,
    replyAt: isText,
    hasEvents: isBoolean,
    state: isRecord,
  },
  { id: '' },
);

/** A row without an id can't be kept and is none. */
export function readSession(value: unknown): SessionRecord | undefined {
  const session = asSession(value);
  return session?.id ? session : undefined;
}

/** What the back end calls the chat that it makes for every account. */
const MAIN_CHAT_TITLE = 'Noriva AI Chat';

/** What a session is called wherever it is shown. */
export function sessionTitle({ title }: SessionRecord): string {
  return title === MAIN_CHAT_TITLE ? 'Noriva' : title || t('ui.untitled');
}

/** The sessions a conversation was asked about, each once whatever the case of its letters. */
export function askSessionIdsOf(state: unknown): string[] {
  const { askSessionIds, askSessionId } = recordOf(state);
  const found = new Map<string, string>();
  for (const entry of [...listOf(askSessionIds), askSessionId]) {
    const id = filledText(entry);
    if (id && !found.has(id.toLowerCase())) found.set(id.toLowerCase(), id);
  }
  return [...found.values()];
}

export interface ThreadPlace {
  /** The conversation this one was started from. */
  parent?: string;
  /** The conversation at the top of the tree. */
  root?: string;
  /** The user cut it loose from its parent. */
  detached?: true;
}

export function threadPlaceOf({ state }: SessionRecord): ThreadPlace {
  return present<ThreadPlace>({
    parent: filledText(state?.parent),
    root: filledText(state?.root),
    detached: flagOf(state?.detached),
  });
}

/** When the thread's replies ended, as stored; a null says so too. */
export function threadRepliesOf(session: SessionRecord): { finishedAt?: unknown } {
  return 'finishedAt' in session ? { finishedAt: session.finishedAt } : {};
}

/** When the thread began, in milliseconds; 0 when nothing says. */
export function threadStartedAt(state: unknown, createTime: string | undefined): number {
  return numberOf(recordOf(state).startedAt) ?? instantOf(createTime) ?? 0;
}

export function threadCreatedAt({ state, createTime }: SessionRecord): string | undefined {
  const startedAt = threadStartedAt(state, createTime);
  return startedAt > 0 ? isoTime(startedAt) : undefined;
}

/** Whether every recording was measured and holds no speech. */
export function hasNoSpeechAtAll(audioProfiles: unknown): boolean {
  const profiles = Object.values(recordOf(audioProfiles)).map(recordOf);
  return profiles.length > 0 && profiles.every(isMeasuredSilence);
}

export function isMeasuredSilence(profile: StoredRecord): boolean {
  return (
    profile.status === 'success' &&
    (numberOf(profile.durationMillis) ?? 0) > 0 &&
    profile.detectedSpeechDurationMillis === 0
  );
}
