/**
 * Sends the kept changes of to-dos, one at a time and the oldest first. One that got no clear answer stays first in
 * line, so that nothing overtakes it. If that happens to it again and again, it holds up only its own to-do. What is left
 * goes with the next change or catch-up, and otherwise after a while.
 */
import { t } from '../../../../catalogs/app-language.ts';
import {
  describeError,
  isNetworkFailure,
  isParentNotFound,
  isStatus,
  isUnanswered,
} from '../../../account/back-end/quarro-api-error.ts';
import type { LocalStore } from '../../../account/stores/local-store.ts';
import { failureOf, keepWrite, markWrite } from '../../../account/stores/outbox-writes.ts';
import { filledText, present } from '../../../base/values/stored-values.ts';
import type { WriteFailure } from '../../../conversation/message-list/kept-writes.ts';
import type { TodoLanding } from '../../library-operations.ts';
import { openOutbox } from '../../mirror/held-writes.ts';
import { tryLater } from '../../mirror/refreshes.ts';
import { announce, announceOften, isCurrent, type LibraryScope, perScope } from '../../mirror/scope.ts';
import { readTodo } from '../../mirror/stored-records.ts';
import {
  queuedTodoWrite,
  queuedTodoWrites,
  settleTodoWrites,
  waitingTodoWrites,
  writesOfTodo,
} from './queued-writes.ts';
import { isRefused, replaces, wordsOf } from './refused-words.ts';
import { sendTodoWrite } from './todo-requests.ts';
import type { QueuedTodoWrite, TodoWriteBody } from './todo-write.ts';
import { adopt } from './todos-pull.ts';

/** What was sent has shown since it was kept. */
const SENT_TOLD_EVERY_MS = 500;

/** Among what is tried again later. */
export const TODO_WRITES = 'to-do writes';

/** Those who wait until the changes of a to-do have arrived. */
const landings = perScope(() => new Map<string, { refused: boolean; outcome: Promise<TodoLanding> }>());

/** Sends what waits. Never fails. While the writes are being sent already, that goes round once more. */
export function sendTodoWrites(scope: LibraryScope): Promise<void> {
  if (scope.sending) scope.sending.again = true;
  else scope.sending = { again: false, done: sendInRounds(scope) };
  return scope.sending.done;
}

async function sendInRounds(scope: LibraryScope): Promise<void> {
  do {
    if (scope.sending) scope.sending.again = false;
    const areSent = await drainTodoWrites(scope).catch((failure) => {
      if (isCurrent(scope)) console.error('[library] to-do changes not sent:', describeError(failure));
      return false;
    });
    if (!areSent) tryLater(scope, TODO_WRITES, () => sendTodoWrites(scope));
  } while (scope.sending?.again);
  scope.sending = undefined;
}

/**
 * Of what failed before, so much is tried again while the back end takes nothing: it may not be well. It is more with
 * each turn in a row, so that each to-do gets its try.
 */
const PATIENCE = 3;

/** Answers whether none of them is left. */
async function drainTodoWrites(scope: LibraryScope): Promise<boolean> {
  /** The to-dos whose changes wait for one that goes before. */
  const stuck = new Set<string>();
  /** Those that the back end refuses to make, with their steps. */
  const unmade = new Set<string>();
  let patience = PATIENCE * (1 + scope.missedTurns);
  // What is kept meanwhile goes in the next round. With many of them, reading all before each would take longest.
  for (const { key } of queuedTodoWrites(await openOutbox(scope))) {
    const write = queuedTodoWrite(await openOutbox(scope), key);
    if (!write) continue;
    const { kind, todoId } = write.body;
    const isHeld = kind === 'create' ? waitsFor(unmade, write.body) : unmade.has(todoId);
    if (isHeld || isRefused(write)) {
      if (kind === 'create') unmade.add(todoId);
      continue;
    }
    const hasFailedBefore = write.failure === 'unknown';
    if (waitsFor(stuck, write.body) || (hasFailedBefore && patience <= 0)) {
      stuck.add(todoId);
      continue;
    }
    const failure = await deliver(scope, write);
    if (!failure || failure === 'refused') {
      if (failure && kind === 'create') unmade.add(todoId);
      patience = Infinity;
      continue;
    }
    // The first time it may be a moment of trouble, in which nothing should overtake it.
    if (failure === 'network' || !hasFailedBefore) return false;
    stuck.add(todoId);
    patience -= 1;
  }
  return stuck.size === 0;
}

/** Sends a write. Answers why it is still there, if it is. */
async function deliver(scope: LibraryScope, write: QueuedTodoWrite): Promise<WriteFailure | undefined> {
  const [sent] = await Promise.allSettled([sendTodoWrite(scope, write.body)]);
  const outbox = await openOutbox(scope);
  if (sent.status === 'rejected') {
    const failure = failureOfWrite(sent.reason);
    if (failure === 'refused') return refused(scope, outbox, write, sent.reason);
    markWrite(outbox, write.key, failure);
    return failure;
  }
  // The mirror first: the next write is held against it, and this one may be sent again without harm.
  const row = readTodo(sent.value);
  if (row) adopt(scope, row);
  settleTodoWrites(outbox, [write]);
  announceOften(scope, { kind: 'todos' }, SENT_TOLD_EVERY_MS);
  return undefined;
}

/** What its author has deleted or written anew by now is neither kept nor spoken of. */
function refused(
  scope: LibraryScope,
  outbox: LocalStore,
  write: QueuedTodoWrite,
  refusal: unknown,
): 'refused' | undefined {
  const { key, body } = write;
  const writes = writesOfTodo(outbox, body.todoId);
  const later = writes.slice(writes.findIndex((each) => each.key === key) + 1);
  const words = wordsOf(body, refusal);
  if (words && later.some((change) => replaces(change.body, words))) {
    // What was never made can't be deleted either.
    settleTodoWrites(outbox, body.kind === 'create' ? writes : [write]);
    return undefined;
  }
  if (words) keepWrite(outbox, { ...write, body: words, failure: 'refused' });
  else settleTodoWrites(outbox, [write]);
  announce(scope, present({ kind: 'todos', notice: noteRefusal(scope, write, refusal) }));
  return words && 'refused';
}

/** A step is made after its parent: without it, the back end would have it stand alone. */
function waitsFor(stuck: ReadonlySet<string>, body: TodoWriteBody): boolean {
  const parent = 'parent' in body ? body.parent : undefined;
  return stuck.has(body.todoId) || (typeof parent === 'string' && stuck.has(parent));
}

/**
 * The back end says why it won't do something. Without a reason, the write never got as far as that, and is kept. Nor is
 * the line cut: a firewall may swallow the words of one to-do, or take them for an attack, and let all others through.
 */
function failureOfWrite(failure: unknown): WriteFailure {
  const isUnexplained = isStatus(failure, 403, 404, 405) && failure.code === undefined;
  const isHeldUp = isUnanswered(failure) && !isNetworkFailure(failure);
  return isUnexplained || isHeldUp ? 'unknown' : failureOf(failure);
}

/** Gives what the user is told, who never asked for a run to be marked as seen. */
function noteRefusal(scope: LibraryScope, { body }: QueuedTodoWrite, failure: unknown): string | undefined {
  if (body.kind === 'unverified-seen') return undefined;
  const landing = landings(scope).get(body.todoId);
  if (landing) landing.refused = true;
  return isParentNotFound(failure) ? t('errors.gone') : notSavedText(scope, body.todoId, body);
}

/**
 * What to say of a to-do that isn't saved. One that was never made has its title in the write that should have made
 * it.
 */
export function notSavedText({ todos }: LibraryScope, todoId: string, write?: TodoWriteBody): string {
  const { title: given } = todos.get(todoId) ?? (write?.kind === 'create' ? write : {});
  const title = filledText(given);
  return title ? t('errors.todo-not-saved', { title }) : t('errors.todo-not-saved-untitled');
}

/** Whoever asks the back end something of several to-dos waits for this, since it may not have heard of the newest. */
export async function landNewTodos(scope: LibraryScope, todoIds: readonly string[]): Promise<void> {
  const asked = new Set(todoIds);
  const isAsked = ({ body }: QueuedTodoWrite) => body.kind === 'create' && asked.has(body.todoId);
  if ((await waitingTodoWrites(scope)).some(isAsked)) await sendTodoWrites(scope);
}

/** Whoever hands a to-do over waits for this, so that the work starts from the words that the user sees. */
export async function landTodoWrites(scope: LibraryScope, todoId: string): Promise<TodoLanding> {
  const landing = landings(scope);
  const queued = async () => (await waitingTodoWrites(scope)).filter(({ body }) => body.todoId === todoId);

  async function land(): Promise<TodoLanding> {
    await sendTodoWrites(scope);
    const refused = landing.get(todoId)?.refused;
    landing.delete(todoId);
    const left = await queued();
    if (refused || left.some(isRefused)) return 'refused';
    return left.length > 0 ? 'waiting' : 'landed';
  }

  if ((await queued()).length === 0) return 'landed';
  const wait = landing.get(todoId) ?? { refused: false, outcome: land() };
  landing.set(todoId, wait);
  return wait.outcome;
}
