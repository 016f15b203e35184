/**
 * A conversation is a room: besides the user, its messages come from and go to members, which are the product AI and
 * other threads. A member's key is its session id. All times here are ISO texts, and are compared as texts.
 */
import type { ReadStamps } from '../../../main/conversation/message/message-envelope.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';

/** The key of the product AI itself. The user has none. */
export const NORIVA = 'noriva';

export interface Stamped {
  readBy?: ReadStamps;
  editedAt?: string;
}

/** What one thread got of a hand-off. */
export interface EntryPart extends Stamped {
  to: string;
  messageId?: string;
}

/** A recipient, and the key that its read stamps are kept under: every product chat reads as the product AI. */
export interface Reader {
  session: string;
  stamp: string;
}

export interface RoomEntry extends Stamped {
  /** The key of its receipt. */
  id: string;
  /** The id that replies quote. */
  messageId?: string;
  author?: string;
  to?: readonly string[];
  readers?: readonly Reader[];
  /** The other threads that the user's message named. */
  asked?: readonly string[];
  /** It concerns only its addressees. */
  only?: boolean;
  replyTo?: string;
  /** Another thread's answer, which asks for no reply. */
  answer?: boolean;
  at?: string;
  /** The chat from which the product AI wrote it. */
  from?: string;
  parts?: readonly EntryPart[];
  repliedBy?: ReadStamps;
}

export interface RoomMember {
  provider: MarkedProvider;
  /** Empty for the product AI itself. */
  title: string;
  running: boolean;
  offline?: boolean;
}

/** Why a member hasn't read a message as it stands. */
export type WaitReason = 'earlier' | 'reply' | 'next' | 'running' | 'offline';

export interface ReadState {
  /** The newest first. */
  readers: { key: string; at: string }[];
  waiting: { key: string; why: WaitReason }[];
}

/** By message id, the threads that answered it: how often, and when first. */
export type Answered = ReadonlyMap<string, ReadonlyMap<string, { count: number; at?: string }>>;

export interface ThreadRows {
  rows: ReadonlyMap<string, AgentConversationRow>;
  member: (key: string) => RoomMember | undefined;
  running: (key: string) => { since?: string } | undefined;
}

export interface Room extends ThreadRows {
  /** The lists of threads have been read. */
  ready: boolean;
  readBy: ReadonlyMap<string, ReadState>;
  answered: Answered;
  /** The message to which each member owes an answer. */
  waiting: ReadonlyMap<string, string>;
  /** Those of them that are running now. */
  working: readonly string[];
  /** Who has answered the newest message that it got from here. */
  answeredHere: ReadonlySet<string>;
}

export const NO_ROOM: Room = {
  ready: false,
  readBy: new Map(),
  answered: new Map(),
  waiting: new Map(),
  working: [],
  answeredHere: new Set(),
  rows: new Map(),
  member: () => undefined,
  running: () => undefined,
};
