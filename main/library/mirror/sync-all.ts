import { learnMissedChats } from '../chats/chat-list.ts';
import { readMainChat } from '../chats/main-chat.ts';
import { followed, syncEvents } from '../events/event-sync.ts';
import { deleteLost } from '../files/arriving-files.ts';
import { LIST_KINDS } from '../library-operations.ts';
import { sendReads } from '../sessions/read-cursors.ts';
import { deleteLeft } from '../sessions/writes/delete-sessions.ts';
import { sendTodoWrites, TODO_WRITES } from '../todos/writes/todo-sender.ts';
import { syncList } from './list-sync.ts';
import { refreshing, refreshMissed, takeMissed } from './refreshes.ts';
import { background, type LibraryScope, logFailedSync } from './scope.ts';

type Part = [key: string, refresh: () => Promise<unknown>];

/** The catch-up after a time without a connection. A part that fails keeps no other from its turn, and is tried again. */
export async function syncAll(scope: LibraryScope): Promise<void> {
  const parts: Part[] = [
    ...LIST_KINDS.map((kind): Part => [`list ${kind}`, () => syncList(scope, kind)]),
    ['main chat', () => readMainChat(scope, { adopt: true })],
    ['arriving files', () => deleteLost(scope)],
    ['deleted sessions', () => deleteLeft(scope)],
    // A pull that runs may have been answered before what was missed.
    ...followed(scope).map((id): Part => [`log ${id}`, () => syncEvents(scope, id, true)]),
    [TODO_WRITES, () => sendTodoWrites(scope)],
    ['read marks', () => sendReads(scope)],
  ];
  const missed = takeMissed(scope);
  for (const [key] of parts) missed.delete(key);
  await Promise.all(parts.map(([key, refresh]) => refreshing(scope, key, refresh).catch(logFailedSync)));
  background(learnMissedChats(scope));
  background(refreshMissed(scope, missed));
}
