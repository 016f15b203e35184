/**
 * What a conversation has to show beside itself. It is asked at every step of a running turn, so each turn is looked
 * through once: one that didn't change is the same record at the next read.
 */
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import { liveOutputs } from '../../../main/conversation/files/conversation-files.ts';
import { pathsChangedBy } from '../../conversation/changes/changed-files.ts';
import { type ConversationFile, conversationFiles } from '../../conversation/outputs/conversation-files.ts';

export interface ConversationYield {
  /** How many files were changed by turns that aren't undone. */
  changes: number;
  /** The tasks of those turns, in order. */
  changedBy: string[];
  files: ConversationFile[];
}

interface TurnYield {
  paths: readonly string[];
  hasOutputs: boolean;
}

const known = new WeakMap<AgentTurn, TurnYield>();

export function conversationYield(messages: AgentConversation['messages']): ConversationYield {
  const paths = new Set<string>();
  const changedBy: string[] = [];
  const withOutputs: AgentConversation['messages'] = [];
  for (const message of messages) {
    if (!('turn' in message)) continue;
    const made = turnYield(message.turn);
    if (made.hasOutputs) withOutputs.push(message);
    if (made.paths.length > 0) changedBy.push(message.turn.taskId);
    for (const path of made.paths) paths.add(path);
  }
  return { changes: paths.size, changedBy, files: conversationFiles(withOutputs) };
}

function turnYield(turn: AgentTurn): TurnYield {
  const made = known.get(turn) ?? {
    paths: pathsChangedBy(turn),
    hasOutputs: liveOutputs(turn).length > 0,
  };
  known.set(turn, made);
  return made;
}
