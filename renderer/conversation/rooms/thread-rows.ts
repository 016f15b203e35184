/*
 * Joins the agent conversations and the product chats into lookups by session id, which tell a
 * room who its members are and whether they run. The maps are built once per call, and the
 * returned functions read from them. An agent conversation is looked up before a chat.
 */
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import { NORIVA, type ThreadRows } from './room.ts';

/** What the lists of threads say of a room's members. `own` is the room itself, where it is a product chat. */
export function threadRowsOf(
  conversations: readonly AgentConversationRow[],
  listedChats: readonly LibraryChat[],
  own: { sessionId?: string; replying?: boolean } = {},
): ThreadRows {
  const rows = new Map(conversations.map((row) => [row.sessionId, row]));
  const chats = new Map(listedChats.map((chat) => [chat.id, chat]));
  // The product AI itself has no row, so its state comes from the room's own reply or, failing
  // that, from the room's chat in the list.
  const norivaRuns = Boolean(own.replying || (own.sessionId && chats.get(own.sessionId)?.working));
  return {
    rows,
    member(key) {
      if (key === NORIVA) return { provider: NORIVA, title: '', running: norivaRuns };
      const row = rows.get(key);
      if (row)
        return { provider: row.provider, title: row.title, running: row.running, offline: row.offline };
      const chat = chats.get(key);
      return chat && { provider: NORIVA, title: chat.title, running: chat.working === true };
    },
    running(key) {
      const row = rows.get(key);
      // A thread that waits for the user doesn't count as running here, although `member` still
      // reports it so.
      if (row) return row.running && row.needsYou === 0 ? { since: row.startedAt } : undefined;
      const chat = chats.get(key);
      if (!chat?.working) return undefined;
      // A working chat without a running turn gives an object with no start time. It is still
      // truthy, so callers count the chat as running.
      return { since: chat.turn?.status === 'running' ? chat.turn.startedAt : undefined };
    },
  };
}
