import type { Priority } from '../todos/todo.ts';
import type { Person } from './person.ts';

/** Another account that the user is connected with, or that one of the two has asked. */
export interface Contact {
  contactUserId: string;
  name: string;
  email?: string;
  status: 'pending' | 'accepted';
  /** "outgoing" when the user asked. */
  direction?: string;
  message?: string;
}

export type LinkOutcome =
  | { status: 'done'; person: Person }
  /** Another person of the user's is linked to that account. */
  | { status: 'held'; holderName: string };

export type ConnectResult = LinkOutcome | { status: 'not-found' | 'cannot-receive' };

/** A task that a contact sent the user. */
export interface SharedTask {
  id: string;
  senderUserId: string;
  title: string;
  message?: string;
  context?: string;
  createdAt: string;
}

export const TASK_ACTIONS = ['accept', 'decline', 'block'] as const;
export type TaskAction = (typeof TASK_ACTIONS)[number];

/** A task for a contact. A retry of the same draft repeats its key, so that it arrives once. */
export interface ShareDraft {
  recipientPersonId: string;
  title: string;
  message: string;
  context?: string;
  sourceSessionId?: string;
  sourceSessionTitle?: string;
  sourceTodoId?: string;
  todo?: { due?: string; priority?: Priority };
  idempotencyKey: string;
}

export interface ShareOutcome {
  status: 'shared' | 'cannot-receive';
}
