import { isRecord, present, recordOf } from '../../base/values/stored-values.ts';
import type { FileReference } from '../../conversation/message/handed-context.ts';
import { type ItemReference, REFERENCE_KINDS } from '../../conversation/message/item-reference.ts';
import { MAX_ATTACHMENT_BYTES } from '../../files/uploads/file-limits.ts';
import { MAX_TAG_LENGTH, MAX_TAGS_PER_ITEM, type TagChange } from '../../library/records/tags.ts';
import {
  type NewTodoFields,
  PRIORITIES,
  type RunConfirmation,
  TODO_STATES,
  type TodoPatch,
  type TodoPlace,
  type TodoState,
} from '../../library/todos/todo.ts';
import { MAX_DOER_NAME, type OwnerChoice } from '../../library/todos/todo-owner.ts';
import {
  MAX_AGENT_FILES,
  MAX_BATCH,
  MAX_FILE_NAME,
  MAX_NAME,
  MAX_REORDER,
  MAX_TAG_ITEMS,
  MAX_TITLE,
  MAX_TODO_NOTE,
} from '../limits.ts';
import {
  boundedString,
  changeOf,
  clock,
  day,
  fail,
  instant,
  list,
  oneOf,
  optional,
  orNull,
  record,
  trimmed,
  uuid,
  wholeNumber,
} from './values.ts';

/**
 * An empty list is refused; there is no upper limit.
 */
export function todoStates(value: unknown): TodoState[] {
  return list(value, { least: 1, most: Infinity }, 'to-do states', (state) =>
    oneOf(state, TODO_STATES, 'to-do state'),
  );
}

export function title(value: unknown): string {
  return boundedString(trimmed(value), MAX_TITLE, 'title');
}

const TODO_CHANGE = 'to-do change';

/**
 * Null passes for `due`, `dueTime`, `remindAt`, `priority`, `note` and `parentId`, but not for
 * `title`, `tags`, `attach` or `detach`. At least one field must hold something other than
 * `undefined`.
 */
export function todoPatch(value: unknown): TodoPatch {
  return changeOf<TodoPatch>(
    value,
    {
      title,
      due: orNull((due) => day(due, 'due date')),
      dueTime: orNull((time) => clock(time, 'due time')),
      remindAt: orNull((at) => instant(at, 'reminder')),
      priority: orNull((priority) => oneOf(priority, PRIORITIES, 'priority')),
      note: orNull((note) => boundedString(note, MAX_TODO_NOTE, 'note')),
      tags: (tags) => tagNames(tags, MAX_TAGS_PER_ITEM),
      attach: (files) => list(files, { most: MAX_AGENT_FILES }, 'attachments', todoAttachment),
      // Takes ids alone, while `attach` needs the description of each file. An empty list passes
      // in both.
      detach: (ids) => list(ids, { most: MAX_AGENT_FILES }, 'attachments', uuid),
      parentId: orNull(uuid),
    },
    TODO_CHANGE,
  );
}

/**
 * Runs the patch check first, so an empty record fails there. Then a title is refused, as is a
 * `parentId` of null, which a change may hold but a new to-do may not.
 */
export function newTodoFields(value: unknown): NewTodoFields {
  const { title: given, parentId, ...fields } = todoPatch(value);
  if (given !== undefined || parentId === null) return fail(TODO_CHANGE);
  // `parentId` is put back only when given, so the result has no such key holding `undefined`.
  return parentId === undefined ? fields : { ...fields, parentId };
}

function todoAttachment(value: unknown): FileReference {
  const file = record(value, 'attachment');
  const bytes = wholeNumber(file.bytes, 1, 'attachment', MAX_ATTACHMENT_BYTES);
  return {
    id: uuid(file.id),
    name: boundedString(file.name, MAX_FILE_NAME, 'file name'),
    mime: boundedString(file.mime, MAX_FILE_NAME, 'file type'),
    bytes,
  };
}

export function tagName(value: unknown): string {
  return boundedString(trimmed(value), MAX_TAG_LENGTH, 'tag');
}

function tagNames(value: unknown, most: number): string[] {
  return list(value, { most }, 'tags', tagName);
}

export function tagChange(value: unknown): TagChange {
  const change = recordOf(value);
  // Both lists must be there, though either may be empty. Their limits differ: `MAX_TAGS_PER_ITEM`
  // to add, `MAX_TAG_ITEMS` to remove.
  return { add: tagNames(change.add, MAX_TAGS_PER_ITEM), remove: tagNames(change.remove, MAX_TAG_ITEMS) };
}

export function todoOrder(value: unknown): TodoPlace[] {
  return list(value, { most: MAX_REORDER }, 'order', (entry) => {
    const { id, sortOrder } = recordOf(entry);
    // Negative places pass: the lower bound of -Infinity lets through any integer, while -Infinity
    // itself isn't one and fails.
    const place = wholeNumber(sortOrder, -Infinity, 'order');
    return { id: boundedString(id, 100, 'to-do'), sortOrder: place };
  });
}

export function todoOwnerChoice(value: unknown): OwnerChoice {
  const choice = record(value, 'owner');
  switch (choice.kind) {
    case 'me':
    case 'clear':
      // Built anew, so fields beside `kind` go no further.
      return { kind: choice.kind };
    case 'person': {
      const personId = uuid(choice.personId);
      const displayName = optional(choice.displayName, (name) =>
        boundedString(name, MAX_NAME, 'displayName'),
      );
      return present<OwnerChoice>({ kind: 'person', personId, displayName });
    }
    case 'speaker':
      return { kind: 'speaker', speakerNo: wholeNumber(choice.speakerNo, 1, 'owner') };
    case 'name':
      return { kind: 'name', name: boundedString(trimmed(choice.name), MAX_DOER_NAME, 'name') };
    default:
      return fail('owner');
  }
}

export function askConfirm(value: unknown): RunConfirmation | undefined {
  if (value === undefined) return undefined;
  const generation = isRecord(value) ? value.generation : undefined;
  // Null is a known generation; a missing one isn't. `{ generation: null }` passes, `{}` and
  // `true` fail.
  const isKnown = generation === null || (typeof generation === 'string' && generation.length <= 64);
  return isKnown ? { generation } : fail('confirmation');
}

export function referencesOf(value: unknown): ItemReference[] {
  return list(value, { most: MAX_BATCH }, 'references', (entry) => {
    const { kind, id } = recordOf(entry);
    return { kind: oneOf(kind, REFERENCE_KINDS, 'reference kind'), id: uuid(id) };
  });
}
