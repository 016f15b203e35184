import type { ConversationProvider } from '../../conversation/threads/agent-providers.ts';

/** Something that waits for the user. */
export type NeedsYouItem =
  | { kind: 'plan'; planId: string; sessionId: string }
  | { kind: 'conversation'; sessionId: string; provider: ConversationProvider }
  | { kind: 'todo'; todoId: string; reason: TodoReason };

/** The to-do asks something, or nobody can tell how its last run ended. */
export type TodoReason = 'waiting' | 'unverified';
