/** What a screen hands its composer so that "@" works: who can be addressed, and how a message gets there. */
import type { ComputerSession } from '../../../main/agents/computer/computer-session.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import type { AgentChoice } from '../../kit/threads/recipients.ts';
import type { CarriedItem } from '../draft/carried-item.ts';
import type { AttemptIds } from '../sending/send-attempts.ts';
import type { NewRecipient, ThreadRecipient } from './recipient.ts';

/** An agent, or the product AI, with which a new thread can be started. */
export interface MentionChoice extends Omit<AgentChoice, 'provider'> {
  provider: MarkedProvider;
  name: string;
  /** What it is good for. */
  for: string;
  /** How busy it is. */
  load: string;
  /** Why it can't be picked here. */
  unavailable?: string;
}

export interface MentionThread {
  sessionId: string;
  provider: MarkedProvider;
  title: string;
  status: 'needs' | 'working' | 'idle';
  /** It belongs to the conversation that the composer sits in. */
  related: boolean;
  /** Milliseconds of its last update; 0 when unknown. */
  at: number;
  /** The composer writes in it. */
  current?: boolean;
}

export interface ComputerGroup {
  deviceId: string;
  name: string;
  online: boolean;
  sessions: readonly ComputerSession[];
}

export type MentionTarget =
  | { kind: 'new'; choice: MentionChoice }
  | { kind: 'thread'; thread: MentionThread }
  | { kind: 'computer'; session: ComputerSession };

/** A thread that a message names, with the id of its pill. */
export interface NamedThread {
  id: string;
  sessionId: string;
}

/** False says "not from here": the recipient stays, and nothing is said. */
export type StartedThread = { sessionId: string } | false;

/** Each operation fails by throwing, and takes effect once under the same ids. */
export interface MentionSetup {
  choices: readonly MentionChoice[];
  threads: readonly MentionThread[];
  computers: readonly ComputerGroup[];
  /** The thread that the composer writes in. A topic that doesn't exist yet has no id. */
  here: { provider: MarkedProvider; title?: string; id?: string };
  /** Starts a thread with the message, and calls `onDispatch` as the message leaves. */
  onStart: (
    recipient: NewRecipient,
    words: string,
    ids: AttemptIds,
    items: readonly CarriedItem[],
    onDispatch?: () => void,
  ) => Promise<StartedThread>;
  /** Makes an empty thread, so that a message to several can name each of them. */
  onCreate?: (recipient: NewRecipient, ids: AttemptIds, sourceRoom?: string) => Promise<StartedThread>;
  onSendThread: (
    thread: ThreadRecipient,
    words: string,
    ids: AttemptIds,
    items: readonly CarriedItem[],
    draft?: string,
    mentions?: readonly NamedThread[],
    sourceRoom?: string,
  ) => Promise<unknown>;
  /** Makes the chat that a message to several comes from, where the composer has none yet. */
  onEnsureRoom?: (ids: { requestId: string; roomId: string }) => Promise<string>;
  onEnterRoom?: (sessionId: string) => void;
}
