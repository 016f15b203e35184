import { learnMissedChats } from '../chats/chat-list.ts';
import { readMainChat } from '../chats/main-chat.ts';
import { followed, syncEvents } from '../events/event-sync.ts';
import { sendReads } from '../sessions/read-cursors.ts';
import { sendTodoWrites } from '../todos/writes/todo-sender.ts';
import { syncList } from './list-sync.ts';
import { background, type LibraryScope, logFailedSync, refreshing } from './scope.ts';
import { workThrough } from './workers.ts';

const MISSED_CONCURRENCY = 3;

/** The catch-up after a time without a connection. A part that fails keeps no other from its turn. */
export async function syncAll(scope: LibraryScope): Promise<void> {
  const parts = [
    syncList(scope, 'sessions'),
    syncList(scope, 'todos'),
    syncList(scope, 'files'),
    syncList(scope, 'tags'),
    readMainChat(scope, { adopt: true }),
    ...followed(scope).map((sessionId) => syncEvents(scope, sessionId)),
    sendTodoWrites(scope),
    sendReads(scope),
  ];
  await Promise.all(parts.map((part) => part.catch(logFailedSync)));
  background(learnMissedChats(scope));
  background(refreshMissed(scope));
}

function refreshMissed(scope: LibraryScope): Promise<void> {
  const missed = [...scope.missed];
  scope.missed.clear();
  return workThrough(scope, missed, {
    count: MISSED_CONCURRENCY,
    work: ([key, refresh]) => refreshing(scope, key, refresh),
    complaint: '[library] refreshing what a page shows failed again:',
  });
}
