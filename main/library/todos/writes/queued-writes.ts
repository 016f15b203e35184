/** The to-dos as they show: the back end's rows with everything laid over them that it doesn't know yet. */
import type { TodoRecord } from '../../../account/back-end/todos.ts';
import type { LocalStore } from '../../../account/stores/local-store.ts';
import {
  heldWrite,
  markWrite,
  pendingTodoWrites,
  pendingWrites,
  type TodoWrite,
} from '../../../account/stores/outbox-writes.ts';
import { isRecord, isTexts, recordOf } from '../../../base/values/stored-values.ts';
import { isText } from '../../../base/values/whole-record.ts';
import { heldWrites } from '../../mirror/held-writes.ts';
import type { LibraryScope } from '../../mirror/scope.ts';
import { applyWrite, createdRow, type QueuedTodoWrite } from './todo-write.ts';

/** Oldest first. */
export function queuedTodoWrites(outbox: LocalStore): QueuedTodoWrite[] {
  return pendingWrites(outbox, 'todo').filter(isReadable);
}

export function writesOfTodo(outbox: LocalStore, todoId: string): QueuedTodoWrite[] {
  return pendingTodoWrites(outbox, todoId).filter(isReadable);
}

export function queuedTodoWrite(outbox: LocalStore, key: string): QueuedTodoWrite | undefined {
  const write = heldWrite(outbox, key);
  return write?.kind === 'todo' && isReadable(write) ? write : undefined;
}

/** Takes them out: they are over. */
export function settleTodoWrites(outbox: LocalStore, writes: readonly QueuedTodoWrite[]): void {
  for (const { key } of writes)
    if (!markWrite(outbox, key, 'settled')) throw new Error('The outbox could not settle a write.');
}

/** The writes that wait, for readers, who go on without an outbox. */
export async function waitingTodoWrites(scope: LibraryScope): Promise<QueuedTodoWrite[]> {
  await scope.todos.load();
  return (await heldWrites(scope)).of('todo').filter(isReadable);
}

/**
 * Whether this version understands a write. One of a later version stays in the outbox for that, and holds up no
 * other.
 */
function isReadable(write: TodoWrite): write is QueuedTodoWrite {
  const { kind, todoId, set, unset, choice } = recordOf(write.body);
  if (!isText(todoId)) return false;
  if (kind === 'edit') return isRecord(set) && isTexts(unset);
  if (kind === 'owner') return isRecord(choice);
  return kind === 'create' || kind === 'state' || kind === 'delete' || kind === 'unverified-seen';
}

export function shownTodos(scope: LibraryScope, writes: readonly QueuedTodoWrite[]): Map<string, TodoRecord> {
  const rows = new Map(scope.todos.items());
  const change = (id: string, changed: (row: TodoRecord) => TodoRecord, row = rows.get(id)) =>
    row && rows.set(id, changed(row));

  for (const [id, { sortOrder }] of scope.placed.held) change(id, (row) => ({ ...row, sortOrder }));
  for (const write of writes) {
    const { todoId } = write.body;
    change(todoId, (row) => applyWrite(row, write), rows.get(todoId) ?? createdRow(write, rows));
  }
  for (const id of scope.asked.keys()) change(id, (row) => asAsked(scope, row));
  return rows;
}

/** One to-do as it shows, at no cost for all the others, and without its place among them. */
export function shownTodo(
  scope: LibraryScope,
  writes: readonly QueuedTodoWrite[],
  todoId: string,
  known = scope.todos.get(todoId),
): TodoRecord | undefined {
  let row = known;
  for (const write of writes.filter(({ body }) => body.todoId === todoId)) {
    const before = row ?? createdRow(write);
    row = before && applyWrite(before, write);
  }
  return row && asAsked(scope, row);
}

function asAsked({ asked }: LibraryScope, row: TodoRecord): TodoRecord {
  const mark = asked.get(row.id);
  return mark ? { ...row, executionQueued: true, chatAgent: mark.agent ?? row.chatAgent } : row;
}
