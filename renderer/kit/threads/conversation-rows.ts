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
