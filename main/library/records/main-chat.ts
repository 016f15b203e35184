/** The conversation that takes what the user says without naming one. */
export interface MainChat {
  sessionId: string;
  kind: 'chat' | 'agent';
  /** None for a chat with the product AI. */
  provider: string | null;
}

export type MainChatOutcome =
  | { ok: true; mainChat: MainChat; previous?: MainChat; changed: boolean }
  /** Another device changed it meanwhile, or the conversation can't be the main one. */
  | { ok: false; reason: 'changed' | 'not-allowed' };
