/** Most changes of a conversation are a few more words or steps of its running turn, and concern nothing else. */
import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import type { TurnItem } from '../../../main/conversation/events/turn-item.ts';

/** The running turn as the pane was drawn with it, and as it is now. */
export interface Streamed {
  from: AgentTurn;
  to: AgentTurn;
  /** The messages that hold the one, and those that hold the other. */
  before: AgentConversation['messages'];
  now: AgentConversation['messages'];
}

/**
 * The words that came between two records; nothing where anything else is new. Both share whatever is the same in
 * them.
 */
export function streamedBetween(before: AgentConversation, now: AgentConversation): Streamed | undefined {
  if (!sameBut(before, now, ['messages', 'revision']) || before.messages.length !== now.messages.length)
    return undefined;
  const place = now.messages.findIndex((message, at) => message !== before.messages[at]);
  if (place !== now.messages.findLastIndex((message, at) => message !== before.messages[at]))
    return undefined;
  const [was, is] = [before.messages[place], now.messages[place]];
  if (was?.kind !== 'agent' || is?.kind !== 'agent' || !sameBut(was, is, ['turn'])) return undefined;
  if (!onlyWentOn(was.turn, is.turn)) return undefined;
  return { from: was.turn, to: is.turn, before: before.messages, now: now.messages };
}

/** Any row may link to an output, so a new one concerns them all. */
function onlyWentOn(from: AgentTurn, to: AgentTurn): boolean {
  if (to.status !== 'running' || !sameBut(from, to, ['text', 'saidAt', 'items'])) return false;
  return sameItems(from, to, ({ type }) => type === 'output');
}

export function sameItems(one: AgentTurn, other: AgentTurn, counts: (item: TurnItem) => boolean): boolean {
  const [before, now] = [one.items.filter(counts), other.items.filter(counts)];
  return before.length === now.length && now.every((item, at) => item === before[at]);
}

function sameBut<Value extends object>(one: Value, other: Value, apart: readonly (keyof Value)[]): boolean {
  for (const name in { ...one, ...other })
    if (!apart.includes(name) && one[name] !== other[name]) return false;
  return true;
}
