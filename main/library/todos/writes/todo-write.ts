/** A change of a to-do as the outbox keeps it, and how it shows on the to-do's row while it waits. */
import type { TodoRecord } from '../../../account/back-end/todos.ts';
import {
  numberOf,
  present,
  recordOf,
  type StoredRecord,
  textOf,
} from '../../../base/values/stored-values.ts';
import type { FileReference } from '../../../conversation/message/handed-context.ts';
import type { KeptWrite } from '../../../conversation/message-list/kept-writes.ts';
import { withChecked } from '../todo-completion.ts';
import { type OwnerChoice, ownerOverlay } from '../todo-owner.ts';
import { applyPayload } from './todo-edit.ts';

export interface TodoEditBody {
  kind: 'edit';
  todoId: string;
  title?: string;
  /** By the keys of the payload. */
  set: StoredRecord;
  unset: string[];
  attach?: FileReference[];
  detach?: string[];
  /** None for the top level. */
  parent?: string | null;
}

export type TodoWriteBody =
  | { kind: 'create'; todoId: string; title: string; set?: StoredRecord; parent?: string }
  | { kind: 'state'; todoId: string; state: 'done' | 'open' }
  | TodoEditBody
  | { kind: 'delete'; todoId: string }
  | { kind: 'owner'; todoId: string; choice: OwnerChoice }
  /** The user has seen that nobody knows how this run ended. */
  | { kind: 'unverified-seen'; todoId: string; release: string | null };

export type QueuedTodoWrite = KeptWrite<'todo', TodoWriteBody>;

/** Among the other rows, a new step sorts behind its parent's others. */
export function createdRow(
  { at, body }: QueuedTodoWrite,
  rows?: ReadonlyMap<string, TodoRecord>,
): TodoRecord | undefined {
  if (body.kind !== 'create') return undefined;
  const { todoId: id, title, set = {}, parent } = body;
  return {
    id,
    type: 'todo',
    title,
    state: 'open',
    payload: set,
    metadata: present({ extracted_by: 'manual', parent }),
    sortOrder: parent && rows ? lastPlaceUnder(parent, rows) + 1 : 0,
    createdAt: at,
    updatedAt: at,
  };
}

function lastPlaceUnder(parent: string, rows: ReadonlyMap<string, TodoRecord>): number {
  let last = numberOf(rows.get(parent)?.sortOrder) ?? -1;
  for (const { metadata, state, sortOrder } of rows.values()) {
    if (recordOf(metadata).parent === parent && state !== 'dismissed')
      last = Math.max(last, numberOf(sortOrder) ?? 0);
  }
  return last;
}

/** What makes a to-do that is like this row. */
export function bodyOfNew({ id, title, payload, metadata }: StoredRecord & { id: string }): TodoWriteBody {
  const set = recordOf(payload);
  const body = {
    todoId: id,
    kind: 'create',
    title: textOf(title) ?? '',
    set: Object.keys(set).length > 0 ? set : undefined,
    parent: textOf(recordOf(metadata).parent),
  } as const;
  return present(body);
}

export function applyWrite(row: TodoRecord, write: Pick<QueuedTodoWrite, 'at' | 'body' | 'failure'>) {
  const changed = withChange(row, write);
  return write.failure === 'refused' ? { ...changed, isRefused: true } : changed;
}

function withChange(
  row: TodoRecord,
  { at: updatedAt, body }: Pick<QueuedTodoWrite, 'at' | 'body'>,
): TodoRecord {
  const metadata = recordOf(row.metadata);
  switch (body.kind) {
    case 'create':
      return row;
    case 'state': {
      const isTicked = body.state === 'done' && row.state !== 'done';
      return {
        ...row,
        state: body.state,
        updatedAt,
        metadata: isTicked ? withChecked(metadata, updatedAt) : metadata,
      };
    }
    case 'edit': {
      const { title = row.title, parent = metadata.parent } = body;
      const payload = applyPayload(recordOf(row.payload), body);
      return {
        ...row,
        title,
        payload,
        updatedAt,
        metadata: present({ ...metadata, parent: parent ?? undefined }),
      };
    }
    case 'delete':
      return { ...row, state: 'dismissed', updatedAt };
    case 'owner':
      return { ...row, ...ownerOverlay(row, body.choice), updatedAt };
    case 'unverified-seen':
      return { ...row, metadata: { ...metadata, unverified_seen: body.release } };
  }
}
