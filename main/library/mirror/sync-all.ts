import { learnMissedChats } from '../chats/chat-list.ts';
import { readMainChat } from '../chats/main-chat.ts';
import { followed, syncEvents } from '../events/event-sync.ts';
import { LIST_KINDS } from '../library-operations.ts';
import { sendReads } from '../sessions/read-cursors.ts';
import { sendTodoWrites } from '../todos/writes/todo-sender.ts';
import { syncList } from './list-sync.ts';
import { refreshing, refreshMissed, takeMissed } from './refreshes.ts';
import { background, type LibraryScope, logFailedSync } from './scope.ts';

type Read = [key: string, refresh: () => Promise<unknown>];

/** The catch-up after a time without a connection. A part that fails keeps no other from its turn. */
export async function syncAll(scope: LibraryScope): Promise<void> {
  const reads: Read[] = [
    ...LIST_KINDS.map((kind): Read => [`list ${kind}`, () => syncList(scope, kind)]),
    ['main chat', () => readMainChat(scope, { adopt: true })],
    ...followed(scope).map((sessionId): Read => [`log ${sessionId}`, () => syncEvents(scope, sessionId)]),
  ];
  const missed = takeMissed(scope);
  for (const [key] of reads) missed.delete(key);
  const parts = [
    ...reads.map(([key, refresh]) => refreshing(scope, key, refresh)),
    sendTodoWrites(scope),
    sendReads(scope),
  ];
  await Promise.all(parts.map((part) => part.catch(logFailedSync)));
  background(learnMissedChats(scope));
  background(refreshMissed(scope, missed));
}
