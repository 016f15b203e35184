/** Forgets a session with everything that is kept for it. */
import { isSessionGone } from '../../account/back-end/quarro-api-error.ts';
import { KEPT_DRAFTS } from '../../account/stores/local-data.ts';
import { parsedRecord, recordOf } from '../../base/values/stored-values.ts';
import { startOf } from '../../conversation/message-list/kept-writes.ts';
import { readMainChat } from '../chats/main-chat.ts';
import { forgetLog, removeLog } from '../events/event-log.ts';
import { purgeFileTexts } from '../files/file-texts.ts';
import { type HeldWrites, heldWrites } from '../mirror/held-writes.ts';
import {
  announce,
  assertCurrent,
  background,
  type LibraryScope,
  letOthersWork,
  orNothing,
} from '../mirror/scope.ts';
import { keepHomelessWords } from './homeless-messages.ts';
import { announceNames } from './session-rows.ts';

export function dropSession(scope: LibraryScope, sessionId: string): void {
  dropSessions(scope, [sessionId]);
}

export function dropSessions(scope: LibraryScope, sessionIds: readonly string[]): void {
  assertCurrent(scope);
  const dropped = new Set<unknown>(sessionIds);
  void orNothing(letGoOfMessages(scope, dropped));
  for (const id of sessionIds) {
    scope.sessionDrops.set(id, scope.deps.monotonic());
    scope.store.forgetSession(id);
    scope.sessions.drop(id);
    forgetLog(scope, id);
    background(letOthersWork(scope).then(() => removeLog(scope, id)));
    scope.activity.delete(id);
  }
  forgetDrafts(scope, dropped);
  for (const kept of [scope.chatInfo, scope.details, scope.reads, scope.activitySynced])
    kept.remove(sessionIds);
  void orNothing(forgetTexts(scope, dropped));
  if (dropped.has(scope.open.chat)) scope.open.chat = undefined;
  if (dropped.has(scope.open.agent)) scope.open.agent = undefined;
  if (dropped.has(scope.mainChat?.sessionId)) background(readMainChat(scope, { adopt: true }));
  announce(scope, { kind: 'sessions' });
  announceNames(scope);
}

async function forgetTexts(scope: LibraryScope, dropped: ReadonlySet<unknown>): Promise<void> {
  await Promise.all([scope.files.load(), scope.fileTexts.load()]);
  assertCurrent(scope);
  const files = [...scope.files.items().values()].filter(({ sessionId }) => dropped.has(sessionId));
  purgeFileTexts(
    scope,
    files.map(({ id }) => id),
  );
}

/**
 * What was written for them and never sent. The place of a draft ends with the session's id, which on a card the card's
 * own ids follow; or else the draft tells it.
 */
function forgetDrafts({ store }: LibraryScope, dropped: ReadonlySet<unknown>): void {
  const places = [...store.records(KEPT_DRAFTS)]
    .filter(([place, draft]) => {
      const { chat } = recordOf(parsedRecord(draft).owner);
      const [sessionId] = place.slice(place.lastIndexOf(':') + 1).split(' ', 1);
      return dropped.has(sessionId) || dropped.has(chat);
    })
    .map(([place]) => place);
  if (places.length > 0) store.saveRecords(KEPT_DRAFTS, [], places);
}

async function letGoOfMessages(scope: LibraryScope, dropped: ReadonlySet<unknown>): Promise<void> {
  await keepHomelessWords(scope, dropped);
  settleMessagesTo(await heldWrites(scope), dropped);
}

export function settleMessagesTo(writes: HeldWrites, sessionIds: ReadonlySet<unknown>): void {
  const messages = [...writes.of('agent'), ...writes.of('chat')];
  writes.settle(messages.filter(({ body }) => sessionIds.has(body.sessionId)).map(({ key }) => key));
}

/** Passes on the answer to a request about a session, and forgets the session when the back end has none. */
export async function droppingIfGone<Answer>(
  scope: LibraryScope,
  sessionId: string,
  request: Promise<Answer>,
): Promise<Answer> {
  try {
    return await request;
  } catch (failure) {
    if (isSessionGone(failure)) void orNothing(dropGone(scope, sessionId));
    throw failure;
  }
}

/**
 * Drops a session that the back end doesn't have. One whose create still waits in the outbox isn't gone: it isn't
 * there yet.
 */
async function dropGone(scope: LibraryScope, sessionId: string): Promise<void> {
  const writes = await heldWrites(scope);
  const start = startOf(writes.of('thread'), sessionId);
  const isComing =
    writes.of('newChat').some(({ key }) => key === sessionId) || (start && !start.body.created);
  // A page that shows it reads again when it hears of the drop: a second telling would go round for ever.
  const isDropped = scope.sessionDrops.has(sessionId) && !scope.sessions.get(sessionId);
  if (!isComing && !isDropped) dropSession(scope, sessionId);
}
