import type { AgentsComputer } from '../../../main/agents/computer/agents-status.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryChat } from '../../../main/library/records/library-chat.ts';

interface RowState {
  needsYou: boolean;
  unread: boolean;
  working: boolean;
  /** The conversation is in front: it is being read. */
  onScreen: boolean;
}

/** The one mark that a conversation's row has room for. */
export function conversationIndicator(row: RowState): 'needs_you' | 'unread' | 'working' | undefined {
  if (row.needsYou) return 'needs_you';
  if (row.unread && !row.onScreen) return 'unread';
  return row.working ? 'working' : undefined;
}

/** An empty conversation is listed only while it is in front. */
export function isListedConversation(row: { hasActivity: boolean; onScreen: boolean }): boolean {
  return row.hasActivity || row.onScreen;
}

/** The element that ends a conversation elsewhere, and that the pane beside scrolls to. */
export function endCardId(sessionId: string): string {
  return `card-${sessionId}`;
}

/** A chat waits for the user when its turn asks something, or has failed and can be tried again. */
export function norivaChatNeedsYou(chat: Pick<LibraryChat, 'turn'> | undefined): {
  needing: 0 | 1;
  failing: boolean;
} {
  const turn = chat?.turn;
  if (turn?.needsYou) return { needing: 1, failing: false };
  const failing = turn?.status === 'failed' && turn.error?.retryable === true;
  return { needing: failing ? 1 : 0, failing };
}

export type ComputerPresence = Pick<AgentsComputer, 'deviceId' | 'name' | 'online'>;

/** Work in the background counts too, unless its computer is known to be away. */
export function atWork(row: AgentConversationRow, computers: readonly ComputerPresence[]): boolean {
  if (row.running) return true;
  if (row.provider === 'tovra' || !row.inBackground) return false;
  return computers.find(({ deviceId }) => deviceId === row.deviceId)?.online !== false;
}
