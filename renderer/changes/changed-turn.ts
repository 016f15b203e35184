/** What an agent changed in one turn of a conversation, or in all of them. */
import type { AgentTurn } from '../../main/conversation/events/agent-turn.ts';
import {
  type ConversationMessage,
  turnsOf,
} from '../../main/conversation/message-list/conversation-message.ts';
import type { ChangedFile } from '../../main/conversation/steps/edited-files.ts';
import type { ConversationAgent } from '../../main/conversation/threads/agent-providers.ts';
import { changedFilesOf, pathsChangedBy, totalsOf } from '../conversation/changes/changed-files.ts';
import { formatTime } from '../kit/formats/time.ts';

export interface TurnChanges {
  files: ChangedFile[];
  /** For all turns: how many of them changed something. */
  messages?: number;
  /** For one turn: the clock time of the message that began it. */
  sentAt?: string;
  undone?: UndoneSummary;
  partial?: AgentTurn['undonePartly'];
}

export interface UndoneSummary {
  files: number;
  /** It went when an earlier turn was undone. */
  byEarlier: boolean;
  at?: string;
  /** What went with it. */
  later?: { messages: number; files: number };
}

export function changesOfAll(
  provider: ConversationAgent,
  messages: readonly ConversationMessage[],
): TurnChanges {
  const changing = turnsOf(messages).filter((turn) => pathsChangedBy(turn).length > 0);
  return { files: changedFilesOf(changing, provider === 'claude'), messages: changing.length };
}

export function changesOfTurn(
  provider: ConversationAgent,
  messages: readonly ConversationMessage[],
  taskId: string,
): TurnChanges {
  const turns = turnsOf(messages);
  const turn = turns.find((each) => each.taskId === taskId);
  const sent = messages.find((message) => message.kind === 'user' && message.taskId === taskId);
  return {
    files: changedFilesOf(turn ? [turn] : [], provider === 'claude'),
    sentAt: (sent?.kind === 'user' && formatTime(sent.createdAt)) || undefined,
    undone: turn && undoneSummary(provider, turn, turns.slice(turns.indexOf(turn) + 1)),
    partial: turn?.undonePartly,
  };
}

/** Claude's record counts the turn's own files only; those of other agents count all that was put back. */
function undoneSummary(
  provider: ConversationAgent,
  turn: AgentTurn,
  after: AgentTurn[],
): UndoneSummary | undefined {
  if (!turn.undone) return undefined;
  const { files, byEarlier = false, at } = turn.undone;
  const own = { files, byEarlier, at: formatTime(at) || undefined };
  const later = byEarlier || provider !== 'claude' ? [] : after.filter(({ undone }) => undone?.byEarlier);
  if (later.length === 0) return own;
  const count = (turns: AgentTurn[]) => totalsOf(turns, true).files;
  return {
    ...own,
    files: files + count([turn, ...later]) - count([turn]),
    later: { messages: later.length, files: count(later) },
  };
}
