/** What the library keeps in the local store, and how each kind is read. */
import type { FileRecord } from '../../account/back-end/files.ts';
import type { TodoRecord } from '../../account/back-end/todos.ts';
import {
  filledText,
  oneOf,
  present,
  readAll,
  recordOf,
  textOf,
  textsOf,
  unlessEmpty,
} from '../../base/values/stored-values.ts';
import { isText, wholeRecord } from '../../base/values/whole-record.ts';
import { type ItemReference, REFERENCE_KINDS } from '../../conversation/message/item-reference.ts';
import type { ChatActivity } from '../records/mapping/activity.ts';
import type { ChatInfo } from '../records/mapping/map-chat.ts';

export const DETAILS = 'details';
export const FILE_TEXTS = 'file-texts';
export const CHAT_INFO = 'chat-info';
export const MAIN_CHAT = 'main-chat-pointer';
export const READS = 'conversation-reads';
export const ACTIVITY_SYNCED = 'activity-synced';

/** The tags and the pin of a session or a file. */
export interface TagRecord {
  /** "session:…" or "file:…". */
  readonly id: string;
  readonly tags: string[];
  readonly updatedAt: string;
  readonly pinnedAt?: string;
}

export interface DetailStamp {
  /** The session's time of change when its detail was pulled. */
  updated?: string;
  used: string;
}

export interface FileText extends DetailStamp {
  text: string;
  /** Of a Markdown file that came as a document. */
  versionId?: string;
}

export interface ReadCursor {
  readThrough: string;
  /** The back end has it. */
  sent: boolean;
}

/** What a chat counts for. Its log needn't be read for that again before its time of change is another one. */
export interface SyncedActivity {
  updateTime: string;
  /** Earlier versions didn't keep it. */
  activity?: ChatActivity;
}

const asTodo = wholeRecord<TodoRecord>({ id: isText, updatedAt: isText }, { id: '', updatedAt: '' });
const asFile = wholeRecord<FileRecord>({ id: isText }, { id: '' });

export function readTodo(value: unknown): TodoRecord | undefined {
  const todo = asTodo(value);
  return todo?.id ? todo : undefined;
}

export function readFile(value: unknown): FileRecord | undefined {
  const file = asFile(value);
  return file?.id ? file : undefined;
}

export function readTagRecord(value: unknown): TagRecord | undefined {
  const { id, tags, updatedAt, pinnedAt } = recordOf(value);
  if (!isText(id)) return undefined;
  return { id, tags: textsOf(tags), updatedAt: textOf(updatedAt) ?? '', pinnedAt: filledText(pinnedAt) };
}

export function readDetailStamp(value: unknown): DetailStamp {
  const { updated, used } = recordOf(value);
  return { updated: textOf(updated), used: textOf(used) ?? '' };
}

export function readFileText(value: unknown): FileText | undefined {
  const { text, versionId } = recordOf(value);
  if (!isText(text)) return undefined;
  // Earlier versions kept it with its mark, and it isn't fetched again before it changes.
  return { text: withoutByteOrderMark(text), versionId: textOf(versionId), ...readDetailStamp(value) };
}

/** Some editors begin a text with that mark, which would hide its first heading. */
export function withoutByteOrderMark(text: string): string {
  return text.replace(/^\ufeff/, '');
}

export function readCursor(value: unknown): ReadCursor | undefined {
  const { readThrough, sent } = recordOf(value);
  return isText(readThrough) ? { readThrough, sent: sent === true } : undefined;
}

export function readChatInfo(value: unknown): ChatInfo | undefined {
  const { updated, messages, first, references } = recordOf(value);
  if (typeof messages !== 'boolean') return undefined;
  return present<ChatInfo>({
    updated: textOf(updated) ?? '',
    messages,
    first: textOf(first),
    references: unlessEmpty(readAll(references, readReference)),
  });
}

export function readSyncedActivity(value: unknown): SyncedActivity | undefined {
  if (isText(value)) return { updateTime: value };
  const { updateTime, activity } = recordOf(value);
  const { turns, typedTimes, voiceEvidence } = recordOf(activity);
  if (!isText(updateTime)) return undefined;
  const isWhole = Array.isArray(turns) && Array.isArray(typedTimes) && typeof voiceEvidence === 'boolean';
  return { updateTime, ...(isWhole && { activity: { turns, typedTimes, voiceEvidence } }) };
}

function readReference(value: unknown): ItemReference | undefined {
  const { kind: storedKind, id } = recordOf(value);
  const kind = oneOf(REFERENCE_KINDS, storedKind);
  return kind && isText(id) ? { kind, id } : undefined;
}
