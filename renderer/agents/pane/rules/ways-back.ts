import type { ConversationTopProps } from '../../top-bar/top-inputs.ts';
import type { AgentConversationViewProps } from '../pane-inputs.ts';

/** The chat that handed the work over is offered only where the head has no nearer way back. */
export function waysBack(
  { companion, origin, originOf, fromTodo }: AgentConversationViewProps,
  chatId?: string,
): Omit<ConversationTopProps, 'top'> {
  const parent = companion || origin || fromTodo ? undefined : originOf?.(chatId);
  return { companion, origin, fromTodo, parent };
}
