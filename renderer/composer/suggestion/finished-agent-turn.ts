import type { ConversationMessage } from '../../../main/conversation/message-list/conversation-message.ts';

/** A message of the user and the finished reply to it. */
export interface Exchange {
  /** The task id of the reply. */
  id: string;
  lastUserMessage: string;
  reply: string;
}

export function finishedAgentTurn(messages: readonly ConversationMessage[]): Exchange | undefined {
  const last = messages.at(-1);
  if (last?.kind !== 'agent' || last.turn.status !== 'completed' || !last.turn.text) return undefined;
  const { taskId, items, text } = last.turn;
  const asked = messages.findLast((message) => message.kind === 'user' && !message.follow);
  if (asked?.kind !== 'user' || asked.taskId !== taskId) return undefined;

  const steers = items.flatMap((item) =>
    item.type === 'notice' && item.notice.code === 'steered' && item.status !== 'pending'
      ? item.notice.text
      : [],
  );
  return { id: taskId, lastUserMessage: steers.at(-1) ?? asked.text, reply: text };
}
