/**
 * A new to-do and a new note that the back end has refused stay in the outbox, and show: their words stand nowhere else.
 * They go again when their author says so. A newer note takes the place of the old one, and whatever is changed of a
 * to-do that was never made makes it anew. What else was done to that one waits for it, and so do its steps.
 */
import { isNotFound } from '../../../account/back-end/quarro-api-error.ts';
import type { QueuedTodoWrite, TodoWriteBody } from './todo-write.ts';

export function isRefused({ failure }: QueuedTodoWrite): boolean {
  return failure === 'refused';
}

/** What is kept of a refused change. The rest must not cover what is changed later. */
export function wordsOf(body: TodoWriteBody, refusal: unknown): TodoWriteBody | undefined {
  if (body.kind === 'create') return body;
  if (body.kind !== 'edit' || !('note' in body.set) || isNotFound(refusal)) return undefined;
  const { kind, todoId, set } = body;
  return { kind, todoId, set: { note: set.note }, unset: [] };
}

export function neverMade(writes: readonly QueuedTodoWrite[]): QueuedTodoWrite | undefined {
  return writes.find((write) => write.body.kind === 'create' && isRefused(write));
}

/** Whether a later change leaves nothing of the words to be kept. */
export function replaces(change: TodoWriteBody, words: TodoWriteBody): boolean {
  return change.kind === 'delete' || (words.kind === 'edit' && changesNote(change));
}

function changesNote(change: TodoWriteBody): boolean {
  return change.kind === 'edit' && ('note' in change.set || change.unset.includes('note'));
}
