/** A page that shows a conversation says so again after this long. */
export const RENEW_EVERY_MS = 120_000;

export interface ConversationActivity {
  kind: 'shown' | 'message' | 'renew';
  sessionId: string;
}

/** The conversation that takes what the user says into the ring. */
export interface ConversationTarget {
  sessionId: string;
  /** "agent" for an agent's conversation. */
  kind: string;
  /** The user went there on this computer: another window shows it. */
  chosenHere?: boolean;
  readonly [field: string]: unknown;
}

/** Where the user is, if that is elsewhere; nothing while a window should stay, or while nobody can tell. */
export type MovedOn = 'main' | ConversationTarget | undefined;
