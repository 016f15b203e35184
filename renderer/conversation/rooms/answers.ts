/** Who answered which message of a room, and who still owes an answer. */
import { type Answered, NORIVA, type RoomEntry } from './room.ts';

/**
 * Maps each message to the threads that answered it, with a count and a time. The direct replies
 * are counted first. The `repliedBy` stamps then add just the threads not yet counted for that
 * message, so a reply known from both sources counts once.
 */
export function answeredBy(entries: readonly RoomEntry[]): Answered {
  const answered = new Map<string, Map<string, { count: number; at?: string }>>();

  function count(messageId: string, thread: string, at: string | undefined) {
    const threads = answered.get(messageId) ?? new Map<string, { count: number; at?: string }>();
    const before = threads.get(thread);
    // The first known time stays: two replies at 10:00 and 10:05 give a count of 2 and 10:00.
    answered.set(messageId, threads.set(thread, { count: (before?.count ?? 0) + 1, at: before?.at ?? at }));
  }

  for (const { replyTo, author, from, at } of entries) {
    // The user's own entries have no author and so count for no thread.
    const thread = author === NORIVA ? from : author;
    if (replyTo && thread) count(replyTo, thread, at);
  }
  for (const { messageId, repliedBy } of entries) {
    if (!messageId || !repliedBy) continue;
    for (const [thread, at] of Object.entries(repliedBy))
      if (!answered.get(messageId)?.has(thread)) count(messageId, thread, at);
  }
  return answered;
}

/** Whom the user waits for: by member, the newest message that asked it something and that it hasn't answered. */
export function waitingOn(
  entries: readonly RoomEntry[],
  self: string,
  answered: Answered,
): Map<string, string> {
  // The map below keeps the last pair for a key, so entries must run from old to new. If a member
  // was asked in `m1` and then `m3`, an answer to `m1` alone leaves it waiting on `m3`.
  const asking = entries.filter(({ author, answer }) => (!author || author === self) && !answer);
  const newest = new Map(asking.flatMap(sentTo));
  return new Map([...newest].filter(([key, id]) => key !== self && !answered.get(id)?.has(key)));
}

/**
 * Gives the members that have answered the newest message sent to them from here. Unlike
 * `waitingOn`, it also counts what the product AI sent and handed over.
 */
export function answeredHere(entries: readonly RoomEntry[], self: string, answered: Answered): Set<string> {
  const own = entries.filter(({ author }) => !author || author === NORIVA || author === self);
  const newest = new Map(own.flatMap((entry) => [...handedTo(entry), ...sentTo(entry)]));
  return new Set([...newest].flatMap(([key, id]) => (key !== self && answered.get(id)?.has(key) ? key : [])));
}

type Sent = [member: string, messageId: string];

/**
 * Without a message id no answer could be looked up, so such an entry yields nothing. `asked`,
 * where present, takes precedence over `to`.
 */
function sentTo({ messageId, asked, to = [] }: RoomEntry): Sent[] {
  return messageId ? (asked ?? to).map((key) => [key, messageId]) : [];
}

function handedTo({ parts = [] }: RoomEntry): Sent[] {
  return parts.flatMap<Sent>(({ to, messageId }) => (messageId ? [[to, messageId]] : []));
}
