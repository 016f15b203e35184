import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';
import type { WorkCard } from '../../../main/library/transcript/work-card.ts';

/** The product AI began it by itself. Where the card doesn't say, the run's own chat does. */
export function wasPickedUp(
  { kind, pickup, runSessionId }: WorkCard,
  chats: readonly LibraryChat[],
): boolean {
  return (
    kind === 'automation' || (pickup ?? chats.find(({ id }) => id === runSessionId)?.pickup) === 'proactive'
  );
}

export function outcomeOf({ point }: WorkCard): AgentConversationRow['outcome'] {
  if (point === 'unverified') return 'unknown';
  return point === 'failed' ? 'failed' : undefined;
}
