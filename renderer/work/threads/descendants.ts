import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';

/** The agents' conversations below a chat or thread, however many chats and threads lie between. */
export function descendantsOf(
  rows: readonly Pick<AgentConversationRow, 'sessionId' | 'parent' | 'root'>[],
  here: string,
  chats: readonly Pick<LibraryChat, 'id' | 'parent'>[] = [],
): Set<string> {
  const parents = new Map([
    ...chats.map(({ id, parent }) => [id, parent] as const),
    ...rows.map(({ sessionId, parent }) => [sessionId, parent] as const),
  ]);
  const children = new Map<string | undefined, string[]>();
  for (const [id, parent] of parents) {
    const siblings = children.get(parent);
    if (siblings) siblings.push(id);
    else children.set(parent, [id]);
  }

  // A set's loop also visits what is added to it meanwhile, each member once.
  const below = new Set([here]);
  for (const id of below) for (const child of children.get(id) ?? []) below.add(child);

  const members = rows.filter(({ sessionId, root }) => below.has(sessionId) || root === here);
  return new Set(members.map(({ sessionId }) => sessionId).filter((id) => id !== here));
}
