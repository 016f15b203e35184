import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { ChatCallbacks } from '../page/noriva-view-props.ts';

interface AgentChange {
  todoId: string;
  onHandOff: NonNullable<ChatCallbacks['onHandOff']>;
  /** The first agent's thread as it is when it is to stop: handing over takes a while. */
  first: () => Pick<AgentConversationRow, 'sessionId' | 'currentTaskId'> | undefined;
}

/**
 * Gives a to-do to another agent. The first one is stopped only once the other has it. Tried again where that failed,
 * nothing but the stop is left to do.
 */
export function createAgentChange({ library, agents }: Pick<BridgeObject, 'library' | 'agents'>) {
  let given: ConversationProvider | undefined;

  return async (to: ConversationProvider, { todoId, onHandOff, first }: AgentChange) => {
    if (given !== to) {
      const { id, title } = (await library.getTodoItself(todoId)).item;
      await onHandOff(to, { todo: { id, title }, accepted: true });
      given = to;
    }
    const { sessionId, currentTaskId } = first() ?? {};
    if (sessionId && currentTaskId) await agents.stop(sessionId, currentTaskId);
    given = undefined;
  };
}
