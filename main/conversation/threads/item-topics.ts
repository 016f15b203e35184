/** The conversation that already is about an item, so that a new question about it goes there. */
import { instantOf } from '../../base/values/instants.ts';
import type { LibraryChat } from '../../library/records/library-chat.ts';
import type { ItemReference } from '../message/item-reference.ts';
import type { AgentConversationRow } from './conversation-row.ts';

type ChatRow = Pick<LibraryChat, 'id' | 'main' | 'references' | 'askSessionIds' | 'updatedAt'>;
type ThreadRow = Pick<AgentConversationRow, 'sessionId' | 'askSessionIds' | 'updatedAt'>;
type Target = Pick<ItemReference, 'id'> & { kind: string };

export function carriesSessionId(ids: readonly string[] | undefined, sessionId: string): boolean {
  const wanted = sessionId.toLowerCase();
  return ids?.some((id) => id.toLowerCase() === wanted) ?? false;
}

export function chatCarriesTarget(
  { askSessionIds, references = [] }: ChatRow,
  { kind, id }: Target,
): boolean {
  if (kind === 'session' && carriesSessionId(askSessionIds, id)) return true;
  return references.some((reference) => reference.kind === kind && reference.id === id);
}

/** The newest topic about the item. The main chat is about everything, so it is about nothing. */
export function topicFor(chats: readonly ChatRow[], target: Target): string | undefined {
  let newest: ChatRow | undefined;
  for (const chat of chats) {
    if (chat.main || !chatCarriesTarget(chat, target)) continue;
    if (!newest || (chat.updatedAt ?? '') > (newest.updatedAt ?? '')) newest = chat;
  }
  return newest?.id;
}

export interface BoundThread {
  kind: 'noriva' | 'agent';
  sessionId: string;
}

/** The newest conversation about a session, with the product AI or an agent. */
export function boundThreadForSession(
  chats: readonly ChatRow[],
  conversations: readonly ThreadRow[],
  sessionId: string,
): BoundThread | undefined {
  const target = { kind: 'session', id: sessionId };
  const candidates = [
    ...chats
      .filter((chat) => !chat.main && chatCarriesTarget(chat, target))
      .map(
        ({ id, updatedAt }) => ({ kind: 'noriva', sessionId: id, at: instantOf(updatedAt) ?? 0 }) as const,
      ),
    ...conversations
      .filter(({ askSessionIds }) => carriesSessionId(askSessionIds, sessionId))
      .map(
        (row) => ({ kind: 'agent', sessionId: row.sessionId, at: instantOf(row.updatedAt) ?? 0 }) as const,
      ),
  ];
  const newest = Math.max(...candidates.map(({ at }) => at));
  const found = candidates.find(({ at }) => at === newest);
  return found && { kind: found.kind, sessionId: found.sessionId };
}
