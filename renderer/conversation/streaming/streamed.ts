/** Most changes of a conversation are a few more words or steps of its running turn, and concern nothing else. */
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import type { TurnItem } from '../../../main/conversation/events/turn-item.ts';
import { isEdit } from '../changes/changed-files.ts';

/** The running turn as the pane was drawn with it, and as it is now. */
export interface Streamed {
  from: AgentTurn;
  to: AgentTurn;
}

/** Nothing where anything else is new. Both records share whatever is the same in them. */
export function streamedBetween(before: AgentConversation, now: AgentConversation): Streamed | undefined {
  if (!sameBut(before, now, ['messages', 'revision']) || before.messages.length !== now.messages.length)
    return undefined;
  const place = now.messages.findIndex((message, at) => message !== before.messages[at]);
  if (place !== now.messages.findLastIndex((message, at) => message !== before.messages[at]))
    return undefined;
  const [was, is] = [before.messages[place], now.messages[place]];
  if (was?.kind !== 'agent' || is?.kind !== 'agent' || !sameBut(was, is, ['turn'])) return undefined;
  return onlyWentOn(was.turn, is.turn) ? { from: was.turn, to: is.turn } : undefined;
}

function onlyWentOn(from: AgentTurn, to: AgentTurn): boolean {
  if (to.status !== 'running' || !sameBut(from, to, ['text', 'saidAt', 'items'])) return false;
  const [before, now] = [from.items.filter(touchesFiles), to.items.filter(touchesFiles)];
  return before.length === now.length && now.every((item, at) => item === before[at]);
}

/** The head and the column count these. */
function touchesFiles(item: TurnItem): boolean {
  return item.type === 'output' || isEdit(item);
}

function sameBut<Value extends object>(one: Value, other: Value, apart: readonly (keyof Value)[]): boolean {
  for (const name in { ...one, ...other })
    if (!apart.includes(name) && one[name] !== other[name]) return false;
  return true;
}
