/** What the user does to to-dos. Each change is worked out from the row as it shows, kept, and then sent. */
import { t } from '../../../../catalogs/app-language.ts';
import { describeError } from '../../../account/back-end/quarro-api-error.ts';
import type { TodoRecord } from '../../../account/back-end/todos.ts';
import type { LocalStore } from '../../../account/stores/local-store.ts';
import { keepWrite, markWrite } from '../../../account/stores/outbox-writes.ts';
import { present, textsOf } from '../../../base/values/stored-values.ts';
import { LibraryError } from '../../library-error.ts';
import { openOutbox } from '../../mirror/held-writes.ts';
import { pullIfMissing, syncList, syncSoon } from '../../mirror/list-sync.ts';
import { announce, announceOften, assertCurrent, type LibraryScope } from '../../mirror/scope.ts';
import { mapTodo, releaseOf } from '../../records/mapping/map-todo.ts';
import { isSameTag } from '../../records/tags.ts';
import type { NewTodoFields, TodoPatch, TodoPlace } from '../todo.ts';
import type { OwnerChoice } from '../todo-owner.ts';
import { queuedTodoWrites, settleTodoWrites, shownTodo, writesOfTodo } from './queued-writes.ts';
import { isRefused, neverMade, replaces } from './refused-words.ts';
import { applyPayload, editChange } from './todo-edit.ts';
import { notSavedText, sendTodoWrites } from './todo-sender.ts';
import { bodyOfNew, type QueuedTodoWrite, type TodoWriteBody } from './todo-write.ts';

export async function createTodo(
  scope: LibraryScope,
  title: string,
  fields: NewTodoFields = {},
): Promise<string> {
  const id = scope.deps.newId();
  const edit = editChange(id, {}, fields);
  const payload = edit && applyPayload({}, edit);
  const body = bodyOfNew({ id, title, payload, metadata: { parent: fields.parentId } });
  queue(scope, await openOutbox(scope), body);
  return id;
}

export function setTodoDone(scope: LibraryScope, todoId: string, done: boolean): Promise<void> {
  const state = done ? 'done' : 'open';
  return change(scope, todoId, (row) => {
    requireKept(row);
    return row.state === state ? undefined : { todoId, kind: 'state', state };
  });
}

export function updateTodo(scope: LibraryScope, todoId: string, patch: TodoPatch): Promise<void> {
  const onlyMoves = Object.keys(present(patch)).every((field) => field === 'parentId');
  return change(scope, todoId, (row) => {
    requireKept(row);
    if (row.type !== 'todo' && !onlyMoves) throw new LibraryError(t('errors.not-changeable'));
    return editChange(todoId, row, patch);
  });
}

export function deleteTodo(scope: LibraryScope, todoId: string): Promise<void> {
  return change(scope, todoId, () => ({ todoId, kind: 'delete' }));
}

export function setTodoOwner(scope: LibraryScope, todoId: string, choice: OwnerChoice): Promise<void> {
  return change(scope, todoId, (row) => {
    requireKept(row);
    return { todoId, kind: 'owner', choice };
  });
}

export function markTodoSeen(scope: LibraryScope, todoId: string): Promise<void> {
  return change(scope, todoId, (row) => {
    const { lastOutcome, unverifiedSeen } = mapTodo(row);
    if (lastOutcome !== 'unknown' || unverifiedSeen) return undefined;
    return { todoId, kind: 'unverified-seen', release: releaseOf(row.metadata) };
  });
}

export async function sendTodoAgain(scope: LibraryScope, todoId: string): Promise<void> {
  const outbox = await openOutbox(scope);
  const writes = writesOfTodo(outbox, todoId);
  const unmade = neverMade(writes);
  if (unmade) makeAnew(scope, outbox, unmade);
  else for (const { key } of writes.filter(isRefused)) markWrite(outbox, key);
  announce(scope, { kind: 'todos' });
  void sendTodoWrites(scope);
}

/** A late tick would bring back what was deleted elsewhere, and nobody would ever see what is written into it. */
function requireKept({ state }: TodoRecord): void {
  if (state === 'dismissed') throw new LibraryError(t('errors.gone'));
}

async function change(
  scope: LibraryScope,
  todoId: string,
  bodyFor: (row: TodoRecord) => TodoWriteBody | undefined,
): Promise<void> {
  await scope.todos.load();
  let outbox = await openOutbox(scope);
  const isBeingMade = () => writesOfTodo(outbox, todoId).some(({ body }) => body.kind === 'create');
  if (!scope.todos.get(todoId) && !isBeingMade()) {
    await pullIfMissing(scope, 'todos', todoId);
    outbox = await openOutbox(scope);
  }
  const writes = writesOfTodo(outbox, todoId);
  const row = shownTodo(scope, writes, todoId);
  if (!row) throw new LibraryError(t('errors.gone'));
  const body = bodyFor(row);
  if (!body) return;
  queue(scope, outbox, body);
  const unmade = neverMade(writes);
  if (unmade && body.kind !== 'delete') makeAnew(scope, outbox, unmade);
  else {
    const isOver = (write: QueuedTodoWrite) => isRefused(write) && replaces(body, write.body);
    settleTodoWrites(outbox, unmade ? writes : writes.filter(isOver));
  }
}

/** As it shows now, and in the place that it had: before its steps. */
function makeAnew(scope: LibraryScope, outbox: LocalStore, refused: QueuedTodoWrite): void {
  const { todoId } = refused.body;
  const writes = writesOfTodo(outbox, todoId);
  const row = shownTodo(scope, writes, todoId);
  if (row) keepWrite(outbox, { ...refused, failure: undefined, body: bodyOfNew(row) });
  settleTodoWrites(
    outbox,
    writes.filter(({ body }) => body.kind === 'edit'),
  );
}

function queue(scope: LibraryScope, outbox: LocalStore, body: TodoWriteBody): void {
  const { newId, now } = scope.deps;
  try {
    keepWrite(outbox, { kind: 'todo', key: newId(), at: new Date(now()).toISOString(), body });
  } catch (failure) {
    console.error('[library] a to-do change could not be kept:', describeError(failure));
    throw new LibraryError(notSavedText(scope, body.todoId, body));
  }
  // Thousands may be ticked off together.
  announceOften(scope, { kind: 'todos' });
  void sendTodoWrites(scope);
}

/** The back end has the order already. It shows from here until a pull that began later has brought it. */
export function placeTodos(scope: LibraryScope, items: readonly TodoPlace[]): void {
  const { placed } = scope;
  for (const { id, sortOrder } of items) placed.held.set(id, { sortOrder, after: placed.pulls });
  announce(scope, { kind: 'todos' });
  syncSoon(scope, 'todos');
}

/** The writes that wait lose the tag first, or they would bring it back. */
export async function deleteTodoTag(scope: LibraryScope, name: string): Promise<void> {
  const outbox = await openOutbox(scope);
  for (const write of queuedTodoWrites(outbox)) {
    const { body } = write;
    if (body.kind !== 'create' && body.kind !== 'edit') continue;
    const before = textsOf(body.set?.tags);
    const tags = before.filter((tag) => !isSameTag(tag, name));
    if (tags.length < before.length)
      keepWrite(outbox, { ...write, body: { ...body, set: { ...body.set, tags } } });
  }
  announce(scope, { kind: 'todos' });
  await scope.sending?.done;
  assertCurrent(scope);
  await scope.deps.api.removeTodoTag(name);
  await syncList(scope, 'todos');
}
