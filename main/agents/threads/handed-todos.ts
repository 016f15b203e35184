/** To-dos are handed to an agent by a press that may come again: after a failure, or before there is an answer. */
import type { LocalStore } from '../../account/stores/local-store.ts';
import { goesAgain, markWrite, pendingWrites } from '../../account/stores/outbox-writes.ts';
import type { ThreadStart, ThreadStartBody } from '../../conversation/message-list/kept-writes.ts';
import type { Library } from '../../library/library.ts';
import { heldStart } from './thread-reach.ts';

/**
 * To-dos that couldn't be handed over are simply handed over anew. The start that failed would still go, and two agents
 * would do the same work: for the same agent it is finished instead, and for another it makes way where it shows nowhere.
 */
export function takeUp(
  store: LocalStore,
  requestId: string,
  intent: Handed & Pick<ThreadStartBody, 'provider'>,
): string {
  const handed = handedOver(intent);
  if (!handed || heldStart(store, requestId)) return requestId;
  const failed = pendingWrites(store, 'thread').filter(
    ({ body, failure }) => failure && !body.deleting && handedOver(body) === handed,
  );
  // One that was refused won't go, and would be refused again: its thread may have been deleted since.
  const own = failed.find((start) => goesAgain(start) && start.body.provider === intent.provider);
  for (const other of failed) if (other !== own && !other.body.id) markWrite(store, other.key, 'settled');
  return own?.key ?? requestId;
}

/**
 * Whoever has done or deleted a to-do since it couldn't be handed over doesn't want an agent to begin with it as soon as
 * the line is back. One that is on its way goes on.
 */
export async function isTodoOver(
  { body, failure }: ThreadStart,
  { getTodoItself }: Pick<Library, 'getTodoItself'>,
): Promise<boolean> {
  if (!failure || !body.todo || body.id || !handedOver(body)) return false;
  try {
    const { item } = await getTodoItself(body.todo.id);
    return item.state === 'done' || item.state === 'dismissed';
  } catch {
    return false;
  }
}

type Handed = Pick<ThreadStartBody, 'todo' | 'todos' | 'words' | 'parent' | 'sources'> & {
  files?: readonly unknown[];
};

/** Names the to-dos of a thread that has nothing else to go by. */
export function handedOver({ todo, todos = [], words, parent, sources, files }: Handed): string | undefined {
  if (words || parent || sources?.length || files?.length) return undefined;
  const ids = [todo, ...todos].flatMap((each) => each?.id ?? []);
  return ids.length > 0 ? ids.sort().join(' ') : undefined;
}
