/** To-dos. A change names the version that it was made on, and is refused with the present row when it is stale. */
import { randomUUID } from 'node:crypto';
import type { Delegation, TodoRecord } from '../../../../main/account/back-end/todos.ts';
import { listOf, recordOf, type StoredRecord } from '../../../../main/base/values/stored-values.ts';
import type { InboxSortMode, InteractionMode } from '../../../../main/library/settings/todo-settings.ts';
import type { OwnerChoice } from '../../../../main/library/todos/todo-owner.ts';
import { TODO_PAYLOAD_KEYS } from '../../../../main/library/todos/writes/todo-edit.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { startRun } from '../chats/noriva-runs.ts';
import { madeOnce, putRow, rowWith } from '../rows.ts';

/**
 * Fields are readonly because a change puts a new row in place of the old one. Its updatedAt is
 * also the version that a client names when it makes a change.
 */
export interface StoredTodo extends TodoRecord {
  readonly type: 'todo' | 'share';
  readonly title: string;
  readonly state: 'open' | 'working' | 'waiting' | 'done' | 'dismissed';
  readonly payload: StoredRecord;
  readonly metadata: StoredRecord;
  readonly sortOrder: number;
  readonly createdAt: string;
  readonly sourceSessionId?: string;
  /**
   * The session of the latest run that worked on the to-do.
   */
  readonly executionSessionId?: string;
  readonly ownerDoer?: { readonly personId: string; readonly displayName: string; readonly isSelf: boolean };
}

/** How the to-dos are sorted, and what the product AI may do with them by itself. */
export interface TodoModes {
  /**
   * Changed in place by the mode routes and by a reorder, so these fields are not readonly.
   */
  sort_mode: InboxSortMode;
  interaction_mode: InteractionMode;
  permission_mode: string;
}

/**
 * Writes go through addTodo or changeTodo, whose stamps are what the sync compares with the
 * caller's last time. No route here removes a row.
 */
export const todosRoutes = {
  'GET /sessions/inbox-items/sync': ({ account, query }) => ({
    inbox_items: account.todos.filter(({ updatedAt }) => updatedAt > query.lastSyncTime),
  }),
  'GET /sessions/inbox-items/{itemId}': ({ account, path }) => rowWith(account.todos, path.itemId),

  'POST /sessions/inbox-items': (call) => {
    const { id, title, payload, parentId } = call.body;
    // Creating can be repeated: a known id answers with its row as it stands, even a dismissed
    // one, and the rest of the body is ignored. A client that lost the first answer can therefore
    // simply ask again.
    const made = call.account.todos.find((todo) => todo.id === id);
    if (made) return made;
    requireParent(call, parentId);
    const metadata = { extracted_by: 'manual', ...(parentId && { parent: parentId }) };
    return addTodo(call, { id, title, payload, metadata });
  },

  'PATCH /sessions/inbox-items/{itemId}': (call) => {
    const { title, payload, parentId, expectedUpdatedAt } = call.body;
    // The version is checked before the parent, so a stale edit is told about the present row
    // first.
    const todo = currentTodo(call, call.path.itemId, expectedUpdatedAt);
    requireParent(call, parentId);
    // The stored payload comes first, then the clearing of the editable keys, then what was sent.
    // If `due` and `tags` are editable and only `due` is sent, `tags` is cleared, while a stored
    // key outside that list stays. Without a payload nothing is cleared. A parentId of null takes
    // the to-do out from under its parent; leaving it out keeps the parent.
    return changeTodo(call, todo.id, {
      ...(title !== undefined && { title }),
      ...(payload && { payload: { ...todo.payload, ...CLEARED, ...payload } }),
      ...(parentId !== undefined && { metadata: { ...todo.metadata, parent: parentId ?? undefined } }),
    });
  },

  /** A deleted to-do stays listed as dismissed, so that other devices learn of it. */
  'DELETE /sessions/inbox-items/{itemId}': (call) => {
    // Asks for no version, so it goes through whatever was changed in the meantime.
    changeTodo(call, call.path.itemId, { state: 'dismissed' });
  },

  'PATCH /sessions/inbox-items/{itemId}/state': (call) => {
    const { state, expectedUpdatedAt } = call.body;
    const todo = currentTodo(call, call.path.itemId, expectedUpdatedAt);
    // Checking off also adds to the to-do's history; the other states are plain changes.
    return state === 'done' ? checkOff(call, todo.id) : changeTodo(call, todo.id, { state });
  },

  'PATCH /sessions/inbox-items/{itemId}/owner': (call) => {
    const { id, metadata } = rowWith(call.account.todos, call.path.itemId);
    // Keeps the choice as it was made and, beside it, the person it comes down to. Clearing sets
    // both to undefined.
    return changeTodo(call, id, {
      metadata: { ...metadata, owner_override: overrideOf(call.body) },
      ownerDoer: doerOf(call, id, call.body),
    });
  },

  'PATCH /sessions/inbox-items/{itemId}/unverified-seen': (call) => {
    const { id, metadata } = rowWith(call.account.todos, call.path.itemId);
    // Notes which generation was seen, not merely that something was.
    return changeTodo(call, id, { metadata: { ...metadata, unverified_seen: call.body.dispatchGeneration } });
  },

  /** Has the product AI work on a to-do. An attempt starts it once; a run that ended nobody knows how, only on request. */
  'POST /sessions/inbox-items/{itemId}/delegate': (call) => {
    const { attemptId, confirmUnknown }: Partial<Delegation> = call.body;
    const { id, title, metadata } = rowWith(call.account.todos, call.path.itemId);
    const isUnknown = recordOf(metadata.execution).last_outcome === 'unknown';
    // Comes before madeOnce, so a refused attempt leaves nothing behind and can return under the
    // same id with confirmUnknown set.
    if (isUnknown && !confirmUnknown) {
      // Null, because JSON would leave out an undefined value.
      const dispatchGeneration = metadata.dispatch_generation ?? null;
      throw new Refusal(409, 'unknown_outcome_confirmation_required', { dispatchGeneration });
    }
    // A repeated attempt gets the kept session id, and the function that starts the run is not
    // called again. Without an attemptId the key is random, which makes each such call an attempt
    // of its own.
    const session_id = madeOnce(call, `attempt ${attemptId ?? randomUUID()}`, () => {
      const run = startRun(call, {
        title,
        prompt: title,
        reply: `I went through “${title}” and wrote down what I found in this chat. Nothing was sent to anyone.`,
        todoId: id,
      });
      const delegate_attempt = { id: attemptId, claim: run.taskId, session: run.sessionId };
      // The empty `execution` wipes an earlier unknown outcome, so that it does not call for
      // confirmation again. The run's task id is noted as the claim and as the generation, which
      // ties the to-do to this run.
      changeTodo(call, id, {
        state: 'working',
        executionSessionId: run.sessionId,
        metadata: { ...metadata, execution: {}, delegate_attempt, claim_generation: run.taskId },
      });
      return run.sessionId;
    });
    return { session_id };
  },

  'PATCH /sessions/inbox-items/reorder': (call) => {
    // Each to-do moved gets its own stamp, so the next sync carries the new order to other
    // devices.
    for (const { id, sortOrder } of call.body.items) changeTodo(call, id, { sortOrder });
    // Moving to-dos by hand also switches the account to the custom order.
    call.account.todoModes.sort_mode = 'custom';
  },

  'GET /sessions/inbox-items/interaction-mode': ({ account }) => account.todoModes,
  'PATCH /sessions/inbox-items/interaction-mode': ({ account, body }) =>
    Object.assign(account.todoModes, body),
  'GET /sessions/inbox-items/sort-mode': ({ account }) => account.todoModes,
  'PATCH /sessions/inbox-items/sort-mode': ({ account, body }) => Object.assign(account.todoModes, body),
} satisfies Partial<Routes>;

/** An edit sends all of these that the to-do is to have. */
const CLEARED = Object.fromEntries(TODO_PAYLOAD_KEYS.map((key) => [key, undefined]));

/**
 * Only the title is needed; addTodo fills in the rest.
 */
export type NewTodo = Pick<StoredTodo, 'title'> & Partial<StoredTodo>;

export function addTodo({ account, stamp }: Asked, todo: NewTodo): StoredTodo {
  const time = stamp();
  // Defaults stand before the spread, so a caller can bring its own id, state or place. Payload
  // and metadata stand after it, so that an undefined one still becomes an empty record, and
  // updatedAt cannot be brought along. A new to-do goes last: with orders 0, 1 and 4 it gets 5,
  // and the -1 makes the first one 0.
  return putRow(account.todos, {
    id: randomUUID(),
    type: 'todo',
    state: 'open',
    sortOrder: Math.max(-1, ...account.todos.map(({ sortOrder }) => sortOrder)) + 1,
    createdAt: time,
    ...todo,
    payload: todo.payload ?? {},
    metadata: todo.metadata ?? {},
    updatedAt: time,
  });
}

/**
 * Merges the top level only: payload and metadata are replaced whole, so callers spread the old
 * ones themselves. Each call gives a new updatedAt, which makes the versions that clients hold
 * stale.
 */
export function changeTodo({ account, stamp }: Asked, id: string, changes: Partial<StoredTodo>): StoredTodo {
  const todo = rowWith(account.todos, id);
  return putRow(account.todos, { ...todo, ...changes, updatedAt: stamp() });
}

export function checkOff(asked: Asked, id: string): StoredTodo {
  const { metadata } = rowWith(asked.account.todos, id);
  // Added to the history instead of replacing it, so a to-do checked off twice has two entries.
  const lifecycle = [...listOf(metadata.lifecycle), { event: 'checked', at: asked.stamp() }];
  return changeTodo(asked, id, { state: 'done', metadata: { ...metadata, lifecycle } });
}

/**
 * Returns the present row for the caller to build on. A call that names no version skips the check
 * and overwrites whatever is there.
 */
function currentTodo({ account }: Asked, id: string, expectedUpdatedAt: string | undefined): StoredTodo {
  const current = rowWith(account.todos, id);
  if (expectedUpdatedAt && expectedUpdatedAt !== current.updatedAt) {
    // The present row goes along, so the client need not fetch it to see what has changed.
    throw new Refusal(412, 'precondition_failed', { current });
  }
  return current;
}

function requireParent({ account }: Asked, parentId: string | null | undefined): void {
  const parent = account.todos.find(({ id }) => id === parentId);
  // No parent, or null, passes. A dismissed one counts as missing although its row is still there.
  if (parentId && (!parent || parent.state === 'dismissed')) throw new Refusal(404, 'parent_not_found');
}

/**
 * Turns a choice into the form kept in the metadata, with its own key names for a person and a
 * speaker. Any other kind is kept as it came.
 */
function overrideOf(owner: OwnerChoice): StoredRecord | undefined {
  if (owner.kind === 'clear') return undefined;
  if (owner.kind === 'person') return { kind: owner.kind, person_id: owner.personId };
  if (owner.kind === 'speaker') return { kind: owner.kind, speaker_no: owner.speakerNo };
  return owner;
}

/** Whom the choice means, as far as the account knows that person. */
function doerOf({ account }: Asked, todoId: string, owner: OwnerChoice): StoredTodo['ownerDoer'] {
  // A speaker number means something only within one recording, so it is looked up in the session
  // that the to-do came from.
  const { sourceSessionId = '' } = rowWith(account.todos, todoId);
  const speaker = account.speakers[sourceSessionId]?.identities.find(
    ({ speakerNo }) => owner.kind === 'speaker' && speakerNo === owner.speakerNo,
  );
  // A speaker whom nobody has been matched to gives no id, and so no doer.
  const personId = owner.kind === 'person' ? owner.personId : speaker?.personId;
  const person = account.persons.find(({ id }) => id === personId);
  // The name is copied, so renaming the person later does not change it here. A person whom the
  // account does not hold gives undefined, while the choice itself stays in the metadata.
  return person && { personId: person.id, displayName: person.displayName, isSelf: person.isSelf };
}
