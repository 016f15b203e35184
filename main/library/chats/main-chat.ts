/** The account's main chat: a pointer that the back end keeps, and its copy on this computer. */
import { isDeepStrictEqual } from 'node:util';
import { isStatus } from '../../account/back-end/quarro-api-error.ts';
import type { LocalStore } from '../../account/stores/local-store.ts';
import { uuidv7 } from '../../base/identifiers.ts';
import { filledText, present, recordOf } from '../../base/values/stored-values.ts';
import { announce, assertCurrent, background, type LibraryScope, orNothing } from '../mirror/scope.ts';
import { MAIN_CHAT } from '../mirror/stored-records.ts';
import type { MainChat, MainChatOutcome } from '../records/main-chat.ts';
import { remember, wasDroppedSince } from '../sessions/session-rows.ts';

/** Earlier versions stored only `true` under the chat's id. */
export function heldMainChat(store: LocalStore): MainChat | undefined {
  const [stored] = store.records(MAIN_CHAT);
  return stored && (stored[1] === true ? chatPointer(stored[0]) : readPointer(stored[1]));
}

function chatPointer(sessionId: string): MainChat {
  return { sessionId, kind: 'chat', provider: null };
}

function readPointer(value: unknown): MainChat | undefined {
  const pointer = recordOf(value);
  const sessionId = filledText(pointer.sessionId);
  const kind = pointer.kind === 'agent' ? 'agent' : 'chat';
  return sessionId ? { sessionId, kind, provider: filledText(pointer.provider) ?? null } : undefined;
}

function holdMainChat(scope: LibraryScope, pointer: MainChat): void {
  const before = scope.mainChat;
  if (isDeepStrictEqual(before, pointer)) return;
  const replaced = before && before.sessionId !== pointer.sessionId ? [before.sessionId] : [];
  scope.store.saveRecords(MAIN_CHAT, [{ id: pointer.sessionId, value: pointer }], replaced);
  scope.mainChat = pointer;
  announce(scope, { kind: 'sessions' });
}

/** Which chat is the main one. With `adopt`, an account that names none is given one. */
export async function readMainChat(scope: LibraryScope, { adopt }: { adopt: boolean }): Promise<void> {
  const { api } = scope.deps;
  const before = scope.mainChat;
  const beganAt = scope.deps.monotonic();
  let named = readPointer((await api.getUserSettings()).mainChat);
  assertCurrent(scope);
  if (!named && adopt) {
    const { session, mainChat } = await api.ensureMainChat();
    remember(scope, session, beganAt);
    if (wasDroppedSince(scope, session.id, beganAt)) return readMainChat(scope, { adopt });
    named = readPointer(mainChat) ?? chatPointer(session.id);
  }
  // Another was chosen meanwhile, and the answers may be older than that.
  if (scope.mainChat !== before) return readMainChat(scope, { adopt });
  if (named) holdMainChat(scope, named);
}

/**
 * A list of chats that doesn't know it yet would pass for that of an account without one. It is waited for only where
 * the list is too: a computer that had one when it started shows it at once, also without a network.
 */
export async function mainChatKnown(scope: LibraryScope): Promise<void> {
  const hadList = scope.marks.has('sessions');
  if (!scope.mainChat && !hadList) scope.firstMainChat ??= orNothing(readMainChat(scope, { adopt: false }));
  await scope.firstMainChat;
  assertCurrent(scope);
}

/**
 * Reads the main chat anew after news of the settings, or of one session, which matters only when that is the main
 * chat.
 */
export async function syncMainChat(scope: LibraryScope, sessionId?: string): Promise<void> {
  if (sessionId === undefined) await readMainChat(scope, { adopt: false });
  else if (sessionId === scope.mainChat?.sessionId) await readMainChat(scope, { adopt: true });
}

export async function setMainChat(
  scope: LibraryScope,
  target: string,
  ifMainChat?: string,
): Promise<MainChatOutcome> {
  const sessionId = target === 'new' ? await createChat(scope) : target;
  try {
    const answer = await scope.deps.api.setMainChat(sessionId, ifMainChat);
    assertCurrent(scope);
    const mainChat = readPointer(answer.mainChat) ?? chatPointer(sessionId);
    holdMainChat(scope, mainChat);
    return present({ ok: true, mainChat, previous: readPointer(answer.previous), changed: answer.changed });
  } catch (failure) {
    if (!isStatus(failure, 409) && !isStatus(failure, 422)) throw failure;
    assertCurrent(scope);
    background(readMainChat(scope, { adopt: true }));
    return { ok: false, reason: isStatus(failure, 409) ? 'changed' : 'not-allowed' };
  }
}

async function createChat(scope: LibraryScope): Promise<string> {
  const id = uuidv7(scope.deps.now());
  const chat = await scope.deps.api.createChatSession(id, undefined, id);
  remember(scope, chat);
  return chat.id;
}
