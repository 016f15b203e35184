/**
 * Sends the kept changes of to-dos, one at a time and the oldest first. One that got no clear answer stays first in
 * line, so that nothing overtakes it. If that happens to it again and again, it holds up only its own to-do. What is left
 * goes with the next change or catch-up, and otherwise after a while.
 */
import { t } from '../../../../catalogs/app-language.ts';
import {
  describeError,
  isParentNotFound,
  isStatus,
  QuarroApiError,
} from '../../../account/back-end/quarro-api-error.ts';
import { failureOf, markWrite } from '../../../account/stores/outbox-writes.ts';
import { filledText } from '../../../base/values/stored-values.ts';
import type { WriteFailure } from '../../../conversation/message-list/kept-writes.ts';
import type { TodoLanding } from '../../library-operations.ts';
import { openOutbox } from '../../mirror/held-writes.ts';
import { tryLater } from '../../mirror/refreshes.ts';
import { announce, announceOften, isCurrent, type LibraryScope } from '../../mirror/scope.ts';
import { readTodo } from '../../mirror/stored-records.ts';
import { queuedTodoWrite, queuedTodoWrites, waitingTodoWrites, writesOfTodo } from './queued-writes.ts';
import { sendTodoWrite } from './todo-requests.ts';
import type { QueuedTodoWrite, TodoWriteBody } from './todo-write.ts';
import { adopt } from './todos-pull.ts';

/** What was sent has shown since it was kept. */
const SENT_TOLD_EVERY_MS = 500;

/** Among what is tried again later. */
export const TODO_WRITES = 'to-do writes';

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
 * When the back end takes nothing and stumbles so often, it may not be well: what it stumbled over before is kept from
 * it. That happens later with each turn in a row, so that each to-do gets its try.
 */
const MOST_STUMBLES = 3;

/** Answers whether none of them is left. */
async function drainTodoWrites(scope: LibraryScope): Promise<boolean> {
  /** The to-dos whose changes wait for one that goes before. */
  const stuck = new Set<string>();
  let hasTakenAny = false;
  let stumbles = 0;
  // What is kept meanwhile goes in the next round. With many of them, reading all before each would take longest.
  for (const { key } of queuedTodoWrites(await openOutbox(scope))) {
    const write = queuedTodoWrite(await openOutbox(scope), key);
    if (!write) continue;
    const isOldTrouble = write.failure === 'unknown';
    const isUnwell = !hasTakenAny && stumbles >= MOST_STUMBLES * (1 + scope.missedTurns);
    if (waitsFor(stuck, write.body) || (isOldTrouble && isUnwell)) {
      stuck.add(write.body.todoId);
      continue;
    }
    const [sent] = await Promise.allSettled([sendTodoWrite(scope, write.body)]);
    const outbox = await openOutbox(scope);
    const failure = sent.status === 'rejected' ? failureOfWrite(sent.reason) : undefined;
    if (failure && failure !== 'refused') {
      markWrite(outbox, write.key, failure);
      stuck.add(write.body.todoId);
      stumbles += 1;
      if (failure === 'network' || !isOldTrouble) return false;
      continue;
    }
    hasTakenAny = true;
    // The mirror first: the next write is held against it, and this one may be sent again without harm.
    const row = sent.status === 'fulfilled' ? readTodo(sent.value) : undefined;
    if (row) adopt(scope, row);
    // What was never made can't be changed either.
    const isNeverMade = failure !== undefined && write.body.kind === 'create';
    for (const { key } of isNeverMade ? writesOfTodo(outbox, write.body.todoId) : [write])
      if (!markWrite(outbox, key, 'settled')) throw new Error('The outbox could not settle a write.');
    const notice = sent.status === 'rejected' ? noteRefusal(scope, write, sent.reason) : undefined;
    if (notice) announce(scope, { kind: 'todos', notice });
    else announceOften(scope, { kind: 'todos' }, SENT_TOLD_EVERY_MS);
  }
  return stuck.size === 0;
}

/** A step is made after its parent: without it, the back end would have it stand alone. */
function waitsFor(stuck: ReadonlySet<string>, body: TodoWriteBody): boolean {
  const parent = 'parent' in body ? body.parent : undefined;
  return stuck.has(body.todoId) || (typeof parent === 'string' && stuck.has(parent));
}

/**
 * The back end says why it won't do something. Without a reason, the write never got as far as that, and is kept. Nor is
 * the line cut: a firewall may take the words of one to-do for an attack, and let all others through.
 */
function failureOfWrite(failure: unknown): WriteFailure {
  const isUnexplained = isStatus(failure, 403, 404, 405) && failure.code === undefined;
  const isForeign = failure instanceof QuarroApiError && failure.isForeign;
  return isUnexplained || isForeign ? 'unknown' : failureOf(failure);
}

/** Gives what the user is told, who never asked for a run to be marked as seen. */
function noteRefusal(scope: LibraryScope, { body }: QueuedTodoWrite, failure: unknown): string | undefined {
  if (body.kind === 'unverified-seen') return undefined;
  const landing = scope.landing.get(body.todoId);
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
  const { landing } = scope;
  const isQueued = async () => (await waitingTodoWrites(scope)).some(({ body }) => body.todoId === todoId);

  async function land(): Promise<TodoLanding> {
    await sendTodoWrites(scope);
    const refused = landing.get(todoId)?.refused;
    landing.delete(todoId);
    if (refused) return 'refused';
    return (await isQueued()) ? 'waiting' : 'landed';
  }

  if (!(await isQueued())) return 'landed';
  const wait = landing.get(todoId) ?? { refused: false, outcome: land() };
  landing.set(todoId, wait);
  return wait.outcome;
}
