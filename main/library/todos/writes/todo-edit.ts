/**
 * An edit names only what it changes. The back end takes a payload whole, so the request is made when the edit is
 * sent, against the row as it is then: what another device changed meanwhile stays.
 */
import type { TodoEdit, TodoRecord } from '../../../account/back-end/todos.ts';
import { present, recordOf, type StoredRecord, unlessEmpty } from '../../../base/values/stored-values.ts';
import { todoAttachmentsOf } from '../../records/mapping/map-todo.ts';
import type { TodoPatch } from '../todo.ts';
import { storedKeyOf, TODO_FIELDS } from '../todo-fields.ts';
import type { TodoEditBody } from './todo-write.ts';

/** What an edit may change in a payload. */
export const TODO_PAYLOAD_KEYS = [...TODO_FIELDS.map(storedKeyOf), 'attachments'];

/** As many as a message to an agent can carry, since a to-do may be handed to one. */
const MAX_ATTACHMENTS = 10;

/** The stored change that a patch makes; none when it changes nothing of the row. */
export function editChange(todoId: string, row: StoredRecord, patch: TodoPatch): TodoEditBody | undefined {
  const payload = recordOf(row.payload);
  const set: Record<string, unknown> = {};
  const unset: string[] = [];
  for (const field of TODO_FIELDS) {
    const [key, value] = [storedKeyOf(field), patch[field]];
    if (value === null || (Array.isArray(value) && value.length === 0)) {
      if (hasValue(payload[key])) unset.push(key);
    } else if (value !== undefined && JSON.stringify(value) !== JSON.stringify(payload[key]))
      set[key] = value;
  }
  const attached = new Set(todoAttachmentsOf(payload.attachments).map(({ id }) => id));
  const others = present({
    title: patch.title === row.title ? undefined : patch.title,
    attach: unlessEmpty((patch.attach ?? []).filter(({ id }) => !attached.has(id))),
    detach: unlessEmpty((patch.detach ?? []).filter((id) => attached.has(id))),
    parent: patch.parentId === (recordOf(row.metadata).parent ?? null) ? undefined : patch.parentId,
  });
  const changes = Object.keys(set).length + unset.length + Object.keys(others).length;
  return changes > 0 ? { todoId, kind: 'edit', set, unset, ...others } : undefined;
}

function hasValue(value: unknown): boolean {
  return value !== undefined && value !== null;
}

export function applyPayload(
  payload: StoredRecord,
  { set, unset, attach, detach }: TodoEditBody,
): StoredRecord {
  const edited = {
    ...Object.fromEntries(Object.entries(payload).filter(([key]) => !unset.includes(key))),
    ...set,
  };
  if (!attach && !detach) return edited;
  const attachments = [...todoAttachmentsOf(payload.attachments), ...(attach ?? [])]
    .filter(({ id }, at, all) => !detach?.includes(id) && all.findIndex((file) => file.id === id) === at)
    .slice(0, MAX_ATTACHMENTS);
  return { ...edited, attachments };
}

export function editBody(edit: TodoEditBody, row: TodoRecord): TodoEdit {
  const { title, set, unset, attach, detach, parent } = edit;
  const payload = recordOf(row.payload);
  const editable = TODO_PAYLOAD_KEYS.filter((key) => hasValue(payload[key])).map((key) => [
    key,
    payload[key],
  ]);
  const changesPayload = unset.length > 0 || Object.keys(set).length > 0 || attach || detach;
  return present({
    title,
    payload: changesPayload ? applyPayload(Object.fromEntries(editable), edit) : undefined,
    parentId: parent,
    expectedUpdatedAt: row.updatedAt || undefined,
  });
}
