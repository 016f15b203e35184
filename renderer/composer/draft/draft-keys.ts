/** A draft key names the composer of one conversation, in every store that keeps a part of its draft. */
export function agentDraftKey(sessionId: string): string {
  return `agent:${sessionId}`;
}
