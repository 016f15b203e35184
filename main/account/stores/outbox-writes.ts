/**
 * The writes to the back end that must not be lost: each is kept before it is sent, and stays until the back end
 * has taken or refused it. A write that may have arrived is sent again under the same key and applied once.
 */
import { isoTime } from '../../base/values/instants.ts';
import { isRecord, readAll, recordOf } from '../../base/values/stored-values.ts';
import { isText } from '../../base/values/whole-record.ts';
import type {
  AgentSend,
  ChatSend,
  KeptWrite,
  ThreadStart,
  WriteFailure,
} from '../../conversation/message-list/kept-writes.ts';
import { isStatus, isTurnedDown, isUnanswered } from '../back-end/quarro-api-error.ts';
import { AuthRequiredError, StaleSessionError } from '../sign-in/sign-in-errors.ts';
import { EARLIER_SENDS } from './local-data.ts';
import type { LocalStore } from './local-store.ts';

export const WRITES = 'writes';

/**
 * Writes go out in the order of their times. A failure says how the last attempt ended: "network" when nothing
 * arrived, "unknown" when it may have, "refused" for good, and "unconfirmed" when a second one could do harm.
 */
export type OutboxWrite = AgentSend | ChatSend | NewChat | ThreadStart | TodoWrite;
export type WriteKind = OutboxWrite['kind'];
type WriteOf<Kind extends WriteKind> = Extract<OutboxWrite, { kind: Kind }>;

/** The chat that a first message starts. */
export type NewChat = KeptWrite<'newChat', { parent?: string }>;
/** A change to a to-do, in the library's own form. */
export type TodoWrite = KeptWrite<'todo', object>;

/** Oldest first. */
export function pendingWrites<Kind extends WriteKind>(store: LocalStore, kind: Kind): WriteOf<Kind>[] {
  return inOrder(allWrites(store).filter((write): write is WriteOf<Kind> => write.kind === kind));
}

/** The same for the changes of one to-do, at no cost for all others. */
export function pendingTodoWrites(store: LocalStore, todoId: string): TodoWrite[] {
  return inOrder(
    store
      .writesOfTodo(todoId)
      .filter(isWrite)
      .filter((write) => write.kind === 'todo'),
  );
}

function inOrder<Write extends OutboxWrite>(writes: Write[]): Write[] {
  return writes.sort((one, other) => compare(one.at, other.at) || compare(one.key, other.key));
}

function compare(one: string, other: string): number {
  return one < other ? -1 : Number(one > other);
}

/**
 * Keeps a write, and gives it as it is kept. A new one goes behind all others, also within one millisecond and
 * after the clock was set back: an edit must not overtake what it edits. One that is kept again keeps its place.
 */
export function keepWrite<Write extends OutboxWrite>(store: LocalStore, write: Write): Write {
  const held = heldWrite(store, write.key);
  const staysInPlace = held !== undefined && write.at <= held.at;
  const kept = { ...write, at: staysInPlace ? held.at : timeBehindAll(store, write.at) };
  store.saveRecords(WRITES, [{ id: kept.key, value: kept }], [], staysInPlace ? undefined : kept.at);
  return kept;
}

/** Thousands may be kept within a second, each a millisecond behind the last. */
const MOST_AHEAD_MS = 60_000;

/** The newest write's time is the kind's mark, so that only a clock that went far back costs a search. */
function timeBehindAll(store: LocalStore, at: string): string {
  const mark = store.marks().get(WRITES);
  if (mark !== undefined && mark < at) return at;
  const isClose = Date.parse(mark ?? '') - Date.parse(at) < MOST_AHEAD_MS;
  const newest = isClose ? mark : newestTime(allWrites(store));
  return newest === undefined || newest < at ? at : (isoTime(Date.parse(newest) + 1) ?? at);
}

function newestTime(writes: readonly OutboxWrite[]): string | undefined {
  return writes
    .map(({ at }) => at)
    .sort()
    .at(-1);
}

/** Takes writes over from another store. Those that are held already stay as they are. */
export function adoptWrites(store: LocalStore, writes: readonly OutboxWrite[]): void {
  const held = allWrites(store);
  const keys = new Set(held.map(({ key }) => key));
  const adopted = writes.filter(({ key }) => !keys.has(key));
  if (adopted.length === 0) return;
  const rows = adopted.map((write) => ({ id: write.key, value: write }));
  store.saveRecords(WRITES, rows, [], newestTime([...held, ...adopted]));
}

/**
 * Records how an attempt ended: "settled" removes the write, a failure stays with it, and nothing clears what an
 * earlier attempt left. Answers no when that could not be written down, and then the outcome isn't recorded.
 */
export function markWrite(
  store: LocalStore,
  key: string,
  outcome?: WriteFailure | 'settled',
  code?: string,
  reason?: string,
): boolean {
  try {
    const write = heldWrite(store, key);
    if (!write) return true;
    if (outcome === 'settled') store.saveRecords(WRITES, [], [key]);
    else store.saveRecords(WRITES, [{ id: key, value: { ...write, failure: outcome, code, reason } }]);
    return true;
  } catch {
    return false;
  }
}

export function goesAgain({ failure }: OutboxWrite): boolean {
  return failure !== 'refused' && failure !== 'unconfirmed';
}

/** Answers that say nothing about the write itself: the back end was busy, or it has changed meanwhile. */
const PASSING = [408, 409, 412, 425, 429];

export function failureOf(error: unknown): WriteFailure {
  const isSignedOut = error instanceof AuthRequiredError || error instanceof StaleSessionError;
  if (isSignedOut || isUnanswered(error) || isStatus(error, 401)) return 'network';
  return isTurnedDown(error) && !isStatus(error, ...PASSING) ? 'refused' : 'unknown';
}

/** Takes over the messages to agents that earlier versions kept in the mirror. */
export function adoptEarlierSends(store: LocalStore, mirror: LocalStore): void {
  const sends = readAll([...mirror.records(EARLIER_SENDS).values()], earlierSend);
  adoptWrites(store, sends);
  mirror.saveRecords(
    EARLIER_SENDS,
    [],
    sends.map(({ key }) => key),
  );
}

function earlierSend(record: unknown): AgentSend | undefined {
  const { clientMessageId: key, createdAt: at, sessionId, text, phase } = recordOf(record);
  if (!isText(key) || !isText(at) || !isText(sessionId) || !isText(text)) return undefined;
  const write: AgentSend = { kind: 'agent', key, at, body: { sessionId, text } };
  return phase === 'sent' ? write : { ...write, failure: 'refused' };
}

export function allWrites(store: LocalStore): OutboxWrite[] {
  return [...store.records(WRITES).values()].filter(isWrite);
}

/** Looked up by its key: an outbox may hold many. */
export function heldWrite(store: LocalStore, key: string): OutboxWrite | undefined {
  const value = store.record(WRITES, key);
  return isWrite(value) ? value : undefined;
}

function isWrite(value: unknown): value is OutboxWrite {
  const { kind, key, at, body } = recordOf(value);
  return [kind, key, at].every((field) => typeof field === 'string') && isRecord(body);
}
