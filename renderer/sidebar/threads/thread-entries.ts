/** Chats with the product AI, agents' conversations and the sessions on the user's computers, as one kind of row. */
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import { instantOf } from '../../../main/base/values/instants.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import type { ThreadOrder, ThreadRow } from '../../../main/shell/thread-order/thread-order.ts';
import { norivaChatNeedsYou } from '../../kit/threads/conversation-rows.ts';
import type { ListedChat } from '../../kit/threads/recent-threads.ts';
import { computerRowId, notContinued } from '../../kit/threads/session-keys.ts';
import { spawnedSessionOf, withSpawnedLinks } from './spawned-links.ts';

export type ThreadEntry = ChatEntry | AgentEntry | ComputerEntry;
export type ChatEntry = Entry & { kind: 'chat'; chat: ListedChat };
export type AgentEntry = Entry & { kind: 'agent'; conversation: AgentConversationRow };
export type ComputerEntry = Entry & { kind: 'computer'; session: ComputerSession };

interface Entry extends Standing {
  id: string;
  /** The thread that it was started from, and the one at the top of its tree. */
  parent?: string;
  root?: string;
  /** It heads a tree wherever it was started. */
  detached?: boolean;
  /** Milliseconds. */
  startedAt: number;
  needsYou: boolean;
  pinned?: boolean;
  /** In the user's own order, on the scale of `startedAt`. */
  place?: number;
  section?: string;
}

/** What a thread's own record doesn't decide alone. */
interface Standing {
  main?: boolean;
  /** It has news, and isn't on screen. */
  unread: boolean;
  /** Only of a chat. */
  working?: boolean;
}

export interface ThreadSources {
  main?: LibraryChat;
  topics: readonly ListedChat[];
  conversations: readonly AgentConversationRow[];
  onScreen: (id: string) => boolean;
  computerSessions?: readonly ComputerSession[];
  working?: ReadonlySet<string>;
}

/** An entry stays the very same while it says the same, so that one change among thousands draws one row. */
const made = new WeakMap<object, ThreadEntry>();

export function threadEntries(sources: ThreadSources): ThreadEntry[] {
  const { main, topics, conversations, onScreen, computerSessions = [], working } = sources;

  function standing(id: string, record: ListedChat | AgentConversationRow, isMain: boolean): Standing {
    return {
      main: isMain,
      unread: record.unread === true && !onScreen(id),
      working: 'id' in record && working?.has(id),
    };
  }

  const entries: ThreadEntry[] = main ? [entryOf(main, standing(main.id, main, true), chatEntry)] : [];
  for (const chat of topics) entries.push(entryOf(chat, standing(chat.id, chat, false), chatEntry));
  for (const row of conversations)
    entries.push(entryOf(row, standing(row.sessionId, row, row.main === true), agentEntry));
  for (const session of notContinued(computerSessions, conversations))
    entries.push(entryOf(session, { unread: false }, computerEntry));
  return withSpawnedLinks(entries, spawnedSessionOf);
}

const moved = new WeakMap<ThreadEntry, { row: ThreadRow; entry: ThreadEntry }>();

/** Puts them where the user did. Most were never moved. */
export function arranged(entries: readonly ThreadEntry[], { rows }: ThreadOrder): readonly ThreadEntry[] {
  // An object is slow to be asked for thousands of ids that it doesn't have.
  const movedTo = new Map(Object.entries(rows));
  return entries.map((entry) => {
    const row = movedTo.get(entry.id);
    if (!row) return entry;
    const last = moved.get(entry);
    if (last?.row === row) return last.entry;
    const { place, section } = row;
    const next = { ...entry, place, section: entry.pinned ? undefined : section };
    moved.set(entry, { row, entry: next });
    return next;
  });
}

function entryOf<Source extends object>(
  source: Source,
  standing: Standing,
  make: (source: Source, standing: Standing) => ThreadEntry,
): ThreadEntry {
  const last = made.get(source);
  if (last && standsAlike(last, standing)) return last;
  const entry = make(source, standing);
  made.set(source, entry);
  return entry;
}

function standsAlike(one: Standing, other: Standing): boolean {
  return one.main === other.main && one.unread === other.unread && one.working === other.working;
}

function chatEntry(chat: ListedChat, standing: Standing): ChatEntry {
  const needsYou = norivaChatNeedsYou(chat).needing > 0;
  return { kind: 'chat', chat, id: chat.id, needsYou, ...stored(chat, standing) };
}

function agentEntry(conversation: AgentConversationRow, standing: Standing): AgentEntry {
  const { sessionId: id, needsYou } = conversation;
  return { kind: 'agent', conversation, id, needsYou: needsYou > 0, ...stored(conversation, standing) };
}

function computerEntry(session: ComputerSession): ComputerEntry {
  const startedAt = session.startedAt ?? session.lastActive;
  return { kind: 'computer', session, id: computerRowId(session), startedAt, needsYou: false, unread: false };
}

function stored(
  { parent, root, detached, createdAt, pinned }: ListedChat | AgentConversationRow,
  standing: Standing,
) {
  const startedAt = instantOf(createdAt) ?? 0;
  return { parent, root, detached: detached || standing.main, startedAt, pinned, ...standing };
}
