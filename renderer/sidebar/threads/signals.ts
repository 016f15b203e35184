/** What a row, or a heading for all that it hides, says about its threads. */
import { atWork, type ComputerPresence, norivaChatNeedsYou } from '../../kit/threads/conversation-rows.ts';
import { rowFailed } from '../../work/tray/rules/row-words.ts';
import type { ThreadEntry } from './thread-entries.ts';

export interface SignalState {
  /** How many wait for the user. */
  needing: number;
  /** Every one of them has failed. */
  failing: boolean;
  unread: boolean;
  working: boolean;
}

export function signalOf(
  entries: readonly ThreadEntry[],
  computers: readonly ComputerPresence[],
): SignalState {
  const waiting = entries.filter(({ needsYou }) => needsYou);
  return {
    needing: waiting.length,
    failing: waiting.length > 0 && waiting.every(hasFailed),
    unread: entries.some(({ unread }) => unread),
    working: entries.some((entry) => isAtWork(entry, computers)),
  };
}

function hasFailed(entry: ThreadEntry): boolean {
  if (entry.kind === 'agent') return rowFailed(entry.conversation);
  return entry.kind === 'chat' && norivaChatNeedsYou(entry.chat).failing;
}

function isAtWork(entry: ThreadEntry, computers: readonly ComputerPresence[]): boolean {
  if (entry.kind === 'agent') return atWork(entry.conversation, computers);
  return entry.kind === 'computer' ? entry.session.busy : entry.working === true;
}

export function isQuiet({ needing, unread, working }: SignalState): boolean {
  return needing === 0 && !unread && !working;
}
