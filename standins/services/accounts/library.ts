/**
 * An account's library as a story: recordings as their spoken lines, chats as what was written, files as their texts.
 * The rows that the back end would have made of them are made here.
 */
import type { SessionEvent } from '../../../main/conversation/events/session-event.ts';
import { type AccountRecords, newAccount } from '../back-end/account-records.ts';
import type { StoredFile } from '../back-end/library/files.ts';
import type { StoredPerson } from '../back-end/library/persons.ts';
import type { StoredSession } from '../back-end/sessions/sessions.ts';
import type { Person } from '../sign-in/people.ts';
import { type Diary, isoTime } from './diary.ts';
import { namedId } from './named-id.ts';

export interface Library {
  owner: Person;
  diary: Diary;
  records: AccountRecords;
  contents: Map<string, Buffer>;
}

export function createLibrary(owner: Person, diary: Diary): Library {
  const records = { ...newAccount(), changedAt: isoTime(diary.now), directories: ['/', '/recordings'] };
  return { owner, diary, records, contents: new Map() };
}

export interface SessionStory {
  /** Names the session among all others. */
  name: string;
  title: string;
  startedAt: number;
  tags?: string[];
  isPinned?: true;
  /** Nobody has looked at its newest reply. */
  isUnread?: true;
}

export function addSession(
  { records }: Library,
  { name, title, startedAt, tags = [], isPinned, isUnread }: SessionStory,
  endedAt: number,
  session: Pick<StoredSession, 'sessionType'> & Partial<StoredSession>,
): StoredSession {
  const id = namedId(name);
  const updatedAt = isoTime(endedAt);
  const added: StoredSession = {
    id,
    title,
    description: '',
    createTime: isoTime(startedAt),
    updateTime: updatedAt,
    hasEvents: true,
    ...session,
    state: session.state ?? {},
  };
  records.sessions.push(added);
  if (tags.length > 0 || isPinned) {
    records.tags.push({ kind: 'session', id, tags, updatedAt, pinnedAt: isPinned ? updatedAt : null });
  }
  if (added.replyAt && !isUnread) records.reads[id] = added.replyAt;
  return added;
}

export interface FileStory {
  name: string;
  /** What the user reads, where that is another name. */
  alias?: string;
  mimeType: string;
  content: string | Buffer;
  addedAt: number;
  /** The session that it belongs to, by its name. */
  session?: string;
  /** It was added to the session, and is not one of its notes. */
  isAttachment?: true;
  tags?: string[];
}

export function addFile(library: Library, story: FileStory): StoredFile {
  const { records, contents } = library;
  const { name, alias = name, mimeType, content, addedAt, session, isAttachment, tags = [] } = story;
  const id = namedId(`${session ?? ''} ${name}`);
  const bytes = Buffer.from(content);
  contents.set(id, bytes);
  const version = namedId(`version of ${id}`);
  if (tags.length > 0) records.tags.push({ kind: 'file', id, tags, updatedAt: isoTime(addedAt) });
  return putFile(library, {
    id,
    name,
    mimeType,
    size: bytes.length,
    createTime: isoTime(addedAt),
    sessionId: session && namedId(session),
    metadata: {
      fileAliasName: alias,
      r2ETag: version,
      versionId: version,
      ...(isAttachment && { source: 'attachment' }),
    },
  });
}

type FileFacts = Pick<StoredFile, 'id' | 'name' | 'mimeType' | 'size' | 'createTime' | 'metadata'>;

export function putFile({ owner, records }: Library, file: FileFacts & Partial<StoredFile>): StoredFile {
  const added = { directoryPath: '/', ...file, updateTime: file.createTime, ownerUserId: owner.id };
  records.files.push(added);
  return added;
}

/** A person of the account, by one of their names. */
export function personNamed({ records }: Library, name: string): StoredPerson | undefined {
  return records.persons.find(({ displayName }) => displayName.split(' ').includes(name));
}

/** An event at its time. */
export function eventAt(name: string, instant: number, event: Partial<SessionEvent>): SessionEvent {
  const time = isoTime(instant);
  return { id: namedId(name), author: '', timestamp: time, updateTime: time, ...event };
}
