/** The rows of a chat with the product AI, as its room sees them. */
import { present, unlessEmpty } from '../../../main/base/values/stored-values.ts';
import { isUserAuthor } from '../../../main/conversation/events/session-event.ts';
import type { Handoff } from '../../../main/library/transcript/handoff.ts';
import {
  type TranscriptTurn,
  transcriptContentOf,
} from '../../../main/library/transcript/transcript-turn.ts';
import { recipientIds } from './entries.ts';
import { readOf } from './receipts.ts';
import { NORIVA, type Reader, type RoomEntry } from './room.ts';

interface Chat {
  handoffId: (handoff: Handoff) => string;
  roomId: string | undefined;
  /** The key under which a session's read stamps are kept. */
  stampOf: (sessionId: string) => string;
}

/**
 * Works in two passes, because the reply that shows a message as read stands in a later row. The
 * times are keyed by the row object itself, so both passes must go over the same rows. A row with
 * neither an id nor a handoff yields no entry.
 */
export function chatEntriesOf(
  rows: readonly TranscriptTurn[],
  handoffId: Chat['handoffId'],
  roomId: Chat['roomId'],
  stampOf: Chat['stampOf'] = (sessionId) => sessionId,
): RoomEntry[] {
  const chat = { handoffId, roomId, stampOf };
  const replyTimes = replyTimesOf(rows);
  return rows.flatMap((row) => entryOfRow(row, replyTimes.get(row), chat) ?? []);
}

/**
 * The order of the cases matters. A thread's message is taken first, whatever the row's own author
 * says, then the user's. What remains belongs to the product AI: a plain message, or handoffs that
 * become one entry with a part for each.
 */
function entryOfRow(row: TranscriptTurn, repliedAt: string | undefined, chat: Chat): RoomEntry | undefined {
  const { thread, readBy, editedAt, handoffs = [] } = row;
  const id = thread?.messageId ?? row.messageId;
  const [handoff] = handoffs;
  const own = { messageId: id, only: true, readBy, editedAt };
  if (id && thread?.by === 'thread') {
    const said = { author: thread.author.sessionId, replyTo: row.replyTo?.messageId, at: row.timestamp };
    return present({ id, ...own, ...said, ...addressOf(recipientIds(thread), chat) });
  }
  if (id && isUserAuthor(row.author ?? ''))
    return present({ id, ...own, ...usersEntry(row, repliedAt, chat) });
  if (!handoff) return id ? present({ id, ...own, author: NORIVA, to: [] }) : undefined;
  // Each part keeps its own message id and read stamps, since every conversation reads and answers
  // its handoff by itself. If the row has no id, the first handoff provides one.
  return {
    id: id ?? chat.handoffId(handoff),
    author: NORIVA,
    to: handoffs.map(({ conversationId }) => conversationId),
    only: true,
    parts: handoffs.map(({ conversationId, readBy, editedAt, messageId }) =>
      present({ to: conversationId, readBy, editedAt, messageId }),
    ),
  };
}

function usersEntry(row: TranscriptTurn, repliedAt: string | undefined, chat: Chat): Partial<RoomEntry> {
  const named = recipientIds(row.thread);
  // The room itself doesn't count as asked: `[room, a]` leaves `[a]`.
  const asked = unlessEmpty(named.filter((sessionId) => sessionId !== chat.roomId));
  const address = addressOf(named, chat);
  const byNoriva = row.thread?.by === 'noriva';
  // The product AI leaves no stamp on a plain message: its reply shows that it has read it.
  const isPlain = !asked && !byNoriva && address.to.includes(NORIVA);
  // The reply's time is used only if `readOf` gives a string for the product AI. It is then added
  // to a copy of the row's stamps, which leaves the other readers' stamps as they are.
  const isReadByReply = isPlain && repliedAt && typeof readOf(row, NORIVA) === 'string';
  return {
    ...address,
    asked,
    author: byNoriva ? NORIVA : undefined,
    readBy: isReadByReply ? { ...row.readBy, [NORIVA]: repliedAt } : row.readBy,
    replyTo: row.replyTo?.messageId,
    repliedBy: row.repliedBy,
  };
}

/**
 * Turns the named sessions into the keys under which their read stamps are kept. `readers` is
 * added only when a session and its key differ. With `a` stamped under `k`, `to` is `[k]` and
 * `readers` holds the pair of `a` and `k`; with the default `stampOf` there are none.
 */
function addressOf(
  named: readonly string[],
  { roomId, stampOf }: Chat,
): { to: string[]; readers?: Reader[] } {
  // A message that names nobody is meant for the product AI.
  if (named.length === 0) return { to: [NORIVA] };
  // The room goes by its stamp key on both sides, so it never causes `readers` by itself.
  const pairs = named.map((id) => ({ session: id === roomId ? stampOf(id) : id, stamp: stampOf(id) }));
  const to = pairs.map(({ stamp }) => stamp);
  if (pairs.every(({ session, stamp }) => session === stamp)) return { to };
  // Keyed by session, so one that is named twice is listed once.
  return { to, readers: [...new Map(pairs.map((pair) => [pair.session, pair])).values()] };
}

/** For each row of the user, when the product AI first replied after it, or after its edit. */
function replyTimesOf(rows: readonly TranscriptTurn[]): Map<TranscriptTurn, string | undefined> {
  const times = new Map<TranscriptTurn, string | undefined>();
  const later: string[] = [];
  let earliest: string | undefined;
  // Walks from the newest row to the oldest, so at each message of the user the replies gathered
  // so far are exactly those below it.
  for (const row of rows.toReversed()) {
    const { timestamp, editedAt } = row;
    if (isUserAuthor(row.author ?? '')) {
      // An edited message needs a reply from the time of its edit onwards. With replies at 10:00
      // and 12:00 and an edit at 11:00 the time is 12:00; without the edit it is 10:00. Times are
      // compared as text, so they must share one sortable format.
      times.set(row, editedAt ? later.filter((time) => time >= editedAt).sort()[0] : earliest);
    } else if (timestamp && isReply(row)) {
      later.push(timestamp);
      // Compared rather than just overwritten, so that rows whose times are out of order still
      // give the earliest.
      if (!earliest || timestamp < earliest) earliest = timestamp;
    }
  }
  return times;
}

/**
 * Messages from threads, refusals, work cards and rows without content don't show that the product
 * AI has replied.
 */
function isReply(row: TranscriptTurn): boolean {
  return row.thread?.by !== 'thread' && !row.refusal && !row.workCard && transcriptContentOf(row).hasContent;
}
