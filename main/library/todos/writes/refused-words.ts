/**
 * A new to-do and a new note that the back end has refused stay in the outbox, and show: their words stand nowhere else.
 * They go again when their author says so. A newer note takes the place of the old one, and whatever is changed of a
 * to-do that was never made makes it anew.
 */
import { isNotFound } from '../../../account/back-end/quarro-api-error.ts';
import type { TodoRecord } from '../../../account/back-end/todos.ts';
import { applyWrite, bodyOfNew, type QueuedTodoWrite, type TodoWriteBody } from './todo-write.ts';

export function keepsWords(body: TodoWriteBody, refusal: unknown): boolean {
  return body.kind === 'create' || (body.kind === 'edit' && 'note' in body.set && !isNotFound(refusal));
}

export function isRefused({ failure }: QueuedTodoWrite): boolean {
  return failure === 'refused';
}

/** What a change of the to-do sends, and the refused writes whose place that takes. */
export function withRefused(
  row: TodoRecord,
  refused: readonly QueuedTodoWrite[],
  change: TodoWriteBody,
): { bodies: TodoWriteBody[]; replaced: readonly QueuedTodoWrite[] } {
  if (change.kind === 'delete') return { bodies: [change], replaced: refused };
  if (!refused.some(({ body }) => body.kind === 'create'))
    return { bodies: [change], replaced: changesNote(change) ? refused : [] };
  const next = change.kind === 'edit' ? applyWrite(row, { at: row.updatedAt, body: change }) : row;
  const others = [...refused.map(({ body }) => body), change].filter(
    ({ kind }) => kind !== 'create' && kind !== 'edit',
  );
  return { bodies: [bodyOfNew(next), ...others], replaced: refused };
}

function changesNote(change: TodoWriteBody): boolean {
  return change.kind === 'edit' && ('note' in change.set || change.unset.includes('note'));
}
