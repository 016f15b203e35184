import {
  isRecord,
  listOf,
  readAll,
  recordOf,
  type StoredRecord,
  textOf,
} from '../../base/values/stored-values.ts';
import { isBoolean, isText, wholeRecord } from '../../base/values/whole-record.ts';

/**
 * One event of a conversation's log, in the shape of Google's Agent Development Kit: an author, a time, the
 * words as a content of parts, and the system's own facts in `customMetadata`. Events are kept whole as the
 * back end sent them; `readEvent` sees to it that the fields named here hold what they say.
 */
export interface SessionEvent {
  /** Unique within its session; empty when the back end gave none. */
  readonly id: string;
  readonly author: string;
  /** ISO time of the writing, compared as text; empty when absent. */
  readonly timestamp: string;
  /** ISO time of the last change on the back end. */
  readonly updateTime?: string;
  /** All events of one reply of the product AI share it. */
  readonly invocationId?: string;
  /** A streamed piece of a reply that isn't finished. */
  readonly partial?: boolean;
  /** The run was stopped while this event was written. */
  readonly interrupted?: boolean;
  readonly errorCode?: string;
  readonly errorMessage?: string;
  /** Any value but "STOP" marks a reply that was cut. */
  readonly finishReason?: string;
  readonly content?: EventContent;
  readonly customMetadata?: StoredRecord;
  readonly [field: string]: unknown;
}

/** The words alone, or a record of a role and parts. */
export type EventContent = string | StoredRecord;

/** The record that every event of a task in an agent conversation carries. */
export interface TaskRecord extends StoredRecord {
  readonly taskId: string;
}

/** The product AI, where it writes into an agent conversation. */
export const NORIVA_AUTHOR = 'quenby_agent';

export function isUserAuthor(author: string): boolean {
  return author === 'user' || author.startsWith('user_') || author.startsWith('user-');
}

function isContent(value: unknown): value is EventContent {
  return typeof value === 'string' || isRecord(value);
}

/** An event as received or stored; only a value that is no record is none. */
export const readEvent = wholeRecord<SessionEvent>(
  {
    id: isText,
    author: isText,
    timestamp: isText,
    updateTime: isText,
    invocationId: isText,
    partial: isBoolean,
    interrupted: isBoolean,
    errorCode: isText,
    errorMessage: isText,
    finishReason: isText,
    content: isContent,
    customMetadata: isRecord,
  },
  { id: '', author: '', timestamp: '' },
);

export function readEvents(value: unknown): SessionEvent[] {
  return readAll(value, readEvent);
}

/** The parts of an event's content that are records: words, thoughts, function calls and their responses. */
export function partsOf(content: unknown): StoredRecord[] {
  return listOf(recordOf(content).parts).filter(isRecord);
}

/** The words of a reply, without the model's thoughts and its calls. */
export function eventText(content: unknown): string {
  if (typeof content === 'string') return content.trim();
  const { parts, text } = recordOf(content);
  if (!Array.isArray(parts)) return (textOf(text) ?? '').trim();
  let words = '';
  for (const part of parts) {
    if (isRecord(part) && isReplyPart(part)) words += textOf(part.text) ?? '';
  }
  return words.trim();
}

function isReplyPart({ thought, functionCall, functionResponse }: StoredRecord): boolean {
  return !(thought || functionCall || functionResponse);
}

/** The task record of an event of an agent conversation; none without a task id. */
export function turnMetadata(event: SessionEvent): TaskRecord | undefined {
  const task = event.customMetadata?.agentTurn;
  return isTaskRecord(task) ? task : undefined;
}

function isTaskRecord(value: unknown): value is TaskRecord {
  return isRecord(value) && typeof value.taskId === 'string' && value.taskId !== '';
}

/** Each new writing of a turn's event carries a higher version; other events have none. */
export function turnVersion(event: SessionEvent): number | undefined {
  const task = turnMetadata(event);
  return task?.role === 'agent' && typeof task.version === 'number' ? task.version : undefined;
}
