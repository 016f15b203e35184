/** Who works in an agent conversation, as conversations, threads, banners and menus name it. */

/** An agent that speaks the Agent Client Protocol, by its own name behind "acp:". */
export type AcpProvider = `acp:${string}`;
/** An agent that runs on a computer, in a shared folder. */
export type ConversationAgent = 'claude' | 'codex' | AcpProvider;
export type ConversationProvider = ConversationAgent | 'tovra';

export const ACP_PROVIDER = /^acp:[a-z0-9][a-z0-9_-]{0,31}$/;

export function isAcpProvider(value: unknown): value is AcpProvider {
  return typeof value === 'string' && ACP_PROVIDER.test(value);
}

export function isConversationAgent(value: unknown): value is ConversationAgent {
  return value === 'claude' || value === 'codex' || isAcpProvider(value);
}

export function isConversationProvider(value: unknown): value is ConversationProvider {
  return value === 'tovra' || isConversationAgent(value);
}

const NAMES: ReadonlyMap<string, string> = new Map([
  ['claude', 'Claude'],
  ['codex', 'Codex'],
  ['tovra', 'Tovra'],
]);

export function providerName(provider: string): string {
  const own = provider.slice('acp:'.length);
  return NAMES.get(provider) ?? own.charAt(0).toUpperCase() + own.slice(1);
}

/** Stands as the session id of a thread that has no session yet. */
export function pendingThreadId(threadId: string): string {
  return `pending-thread:${threadId}`;
}
