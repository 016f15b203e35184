/** The list of chats. It waits for no log: what it doesn't know yet it learns in the background. */
import { localChatRecord } from '../../account/back-end/sessions.ts';
import { present } from '../../base/values/stored-values.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import { readAhead, syncEvents } from '../events/event-sync.ts';
import { listingRows } from '../listed-rows.ts';
import { heldWrites } from '../mirror/held-writes.ts';
import { newestFirst } from '../mirror/newest-first.ts';
import { announce, assertCurrent, background, type LibraryScope, mapInSlices } from '../mirror/scope.ts';
import type { LibraryChat } from '../records/library-chat.ts';
import { type ChatInfo, mapChat } from '../records/mapping/map-chat.ts';
import type { ActiveTurn } from '../records/noriva-turn.ts';
import { hasUnreadReply, readState } from '../sessions/read-cursors.ts';
import { remember } from '../sessions/session-rows.ts';
import { pinnedFirst, pinnedOf } from '../tags/item-tags.ts';
import { rowTurnOf } from './active-turn.ts';
import { needsReading, rememberChat } from './chat-info.ts';
import { isAutomationChat, isNorivaChat, isRunChat } from './chat-kinds.ts';
import { loadRunning } from './running-turn.ts';

export async function listChats(scope: LibraryScope): Promise<LibraryChat[]> {
  const { sessions, chatInfo, reads, deps } = scope;
  await chatInfo.load();
  const writes = await heldWrites(scope);
  for (const { key, body } of writes.of('newChat')) {
    const isKnown = sessions.get(key) || sessions.held.has(key);
    if (!isKnown) remember(scope, localChatRecord(key, body.parent, new Date(deps.now())));
  }
  const oldestMessages = new Map(
    writes
      .of('chat')
      .reverse()
      .map(({ body }) => [body.sessionId, body.text]),
  );
  const rows = listedRows(scope);
  background(learnChats(scope, rows));
  const running = new Map<SessionRecord, ActiveTurn | undefined>();
  for (const row of rows) running.set(row, await loadRunning(scope, row));

  const chats = pinnedFirst(
    await mapInSlices(scope, rows, (row) =>
      listedChat(
        row,
        chatInfo.get(row.id),
        oldestMessages.get(row.id),
        running.get(row),
        scope.mainChat?.sessionId === row.id,
        pinnedOf(scope, row.id),
        reads.get(row.id)?.readThrough,
      ),
    ),
  );
  const isEmpty = ({ hasMessages }: LibraryChat) => hasMessages === false;
  return [...chats.filter((chat) => !isEmpty(chat)), ...chats.filter(isEmpty)];
}

function listedRows(scope: LibraryScope): SessionRecord[] {
  const listed = [...scope.sessions.items().values()].filter((session) => isListed(scope, session));
  return newestFirst(listed, ({ updateTime }) => updateTime);
}

/** Reads the chats that could not be learnt without a connection: no list would ask for them again by itself. */
export async function learnMissedChats(scope: LibraryScope): Promise<void> {
  const wasListed = scope.chatInfo.all().size > 0;
  if (wasListed) await learnChats(scope, listedRows(scope));
}

/** The chat of a single run is listed only until it has been read. */
function isListed(scope: LibraryScope, session: SessionRecord): boolean {
  if (isNorivaChat(session) || isAutomationChat(session)) return true;
  return isRunChat(session) && hasUnreadReply(scope, session.id);
}

const listedChat = listingRows(
  (
    row: SessionRecord,
    info?: ChatInfo,
    heldMessage?: string,
    active?: ActiveTurn,
    isMain?: boolean,
    isPinned?: boolean,
    readThrough?: string,
  ): LibraryChat => {
    const chat = mapChat(row, info, heldMessage);
    const known = present<Partial<LibraryChat>>({
      turn: rowTurnOf(chat.turn, active),
      main: isMain || undefined,
      pinned: isPinned || undefined,
      working: active && true,
    });
    return Object.assign(chat, known, readState(row, readThrough));
  },
);

async function learnChats(scope: LibraryScope, rows: readonly SessionRecord[]): Promise<void> {
  let learnt = false;

  async function learnChat(sessionId: string): Promise<void> {
    const row = scope.sessions.get(sessionId);
    if (!row) return;
    await syncEvents(scope, sessionId);
    assertCurrent(scope);
    if (scope.sessions.truth(sessionId) && rememberChat(scope, row)) learnt = true;
  }

  const unknown = rows.filter((row) => needsReading(scope, row)).map(({ id }) => id);
  await readAhead(scope, unknown, learnChat);
  if (learnt) announce(scope, { kind: 'sessions' });
}
