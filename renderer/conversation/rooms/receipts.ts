/** Who has read each message of a room, and who is still expected to. */
import { entryOf } from '../../../main/base/values/stored-values.ts';
import { compareTexts } from '../../../main/base/values/text.ts';
import {
  type EntryPart,
  NORIVA,
  type Reader,
  type ReadState,
  type RoomEntry,
  type RoomMember,
  type Stamped,
  type ThreadRows,
  type WaitReason,
} from './room.ts';

/** Each receipt asks every member, so only the newest messages get one. */
const WITH_RECEIPTS = 200;

/** "earlier": the message was edited after it was read. */
export type Read = 'unread' | 'earlier' | { at: string };

type MemberOf = ThreadRows['member'];

/**
 * The stamps are compared as texts, so they must share one ISO format. A reading at 09:02 of a
 * message edited at 09:03 is "earlier"; one at the very moment of the edit counts as read.
 */
export function readOf({ readBy = {}, editedAt }: Stamped, reader: string): Read {
  const at = entryOf(readBy, reader);
  if (!at) return 'unread';
  return editedAt && at < editedAt ? 'earlier' : { at };
}

/** A hand-off is read when every part that went to the reader is. */
export function readOfParts(parts: readonly EntryPart[], reader: string): Read | undefined {
  const reads = parts.filter(({ to }) => to === reader).map((part) => readOf(part, reader));
  // The worst part decides: one unread part makes the whole hand-off unread, and one outdated part
  // makes it "earlier". Only when all are read does the newest time count. A reader to whom no
  // part went gets undefined.
  if (reads.includes('unread')) return 'unread';
  if (reads.includes('earlier')) return 'earlier';
  return reads.filter((read) => typeof read !== 'string').sort(newestFirst)[0];
}

export function membersOf(entries: readonly RoomEntry[], self: string, member: MemberOf): string[] {
  const keys = new Set([self]);
  for (const { author, to = [], readBy = {} } of entries) {
    if (author) keys.add(author);
    for (const key of [...to, ...Object.keys(readBy)]) keys.add(key);
  }
  // Authors, recipients and past readers may since have been deleted, so keys that no longer
  // resolve to a member are dropped.
  return [...keys].filter((key) => member(key));
}

export function readByOf(
  entries: readonly RoomEntry[],
  self: string,
  member: MemberOf,
): Map<string, ReadState> {
  const asReaders = (keys: readonly string[] = []) => keys.map((key) => ({ session: key, stamp: key }));
  // In a chat with the product AI only a message's recipients count; in an agent's conversation, everybody does.
  const everybody = self === NORIVA ? undefined : asReaders(membersOf(entries, self, member));
  const receipts = new Map<string, ReadState>();
  for (const entry of entries.slice(-WITH_RECEIPTS)) {
    // An entry's own list of readers goes before the wider choices. A receipt with nobody in it
    // isn't stored, so a lookup by id then finds nothing.
    const receipt = receiptOf(entry, entry.readers ?? everybody ?? asReaders(entry.to), self, member);
    if (receipt.readers.length + receipt.waiting.length > 0) receipts.set(entry.id, receipt);
  }
  return receipts;
}

function receiptOf(
  entry: RoomEntry,
  candidates: readonly Reader[],
  self: string,
  member: MemberOf,
): ReadState {
  const { to = [], parts } = entry;
  // In an agent's conversation, a message addressed to nobody is meant for the agent itself. In a
  // product AI chat the list stays empty.
  const addressees = to.length > 0 || self === NORIVA ? to : [self];
  const visited = new Set<string>();
  const receipt: ReadState = { readers: [], waiting: [] };
  for (const { session, stamp } of candidates) {
    // A session that isn't a member, such as an unlisted chat, goes by the key of its stamps
    // instead.
    const key = member(session) ? session : stamp;
    const who = member(key);
    if (!who || visited.has(key) || key === entry.author) continue;
    visited.add(key);
    const stamped = readOf(entry, stamp);
    // Somebody who wasn't addressed appears only after reading the message as it stands, and is
    // never waited for.
    if (!addressees.includes(stamp) && typeof stamped === 'string') continue;

    // A stamp under the session's own id is more exact than the shared one, so it goes first; then
    // come the parts of a hand-off, and last the message's stamp.
    const own = session === stamp ? 'unread' : readOf(entry, session);
    const hasOwnStamp = typeof own !== 'string';
    const read = hasOwnStamp ? own : parts ? readOfParts(parts, stamp) : stamped;
    // There is no reading to show when no part went to this candidate. A message that concerns
    // only its addressees isn't waited on for others.
    if (!read || (entry.only && read === 'unread' && !to.includes(stamp))) continue;

    if (typeof read === 'string') {
      const awaitsReply = self === NORIVA && stamp === NORIVA && !entry.author;
      receipt.waiting.push({ key, why: read === 'earlier' ? read : whyUnread(who, awaitsReply) });
      continue;
    }
    // Chats that were read through the shared stamp are listed under it, once: two chats with a
    // `noriva` stamp give a single `noriva` reader.
    const reader = hasOwnStamp ? key : stamp;
    if (!receipt.readers.some((each) => each.key === reader)) receipt.readers.push({ key: reader, ...read });
  }
  receipt.readers.sort(newestFirst);
  return receipt;
}

/**
 * The order ranks the reasons: a running member is "running" even where a reply is awaited, and
 * "offline" is given only if neither holds.
 */
function whyUnread({ running, offline }: RoomMember, awaitsReply: boolean): WaitReason {
  if (running) return 'running';
  if (awaitsReply) return 'reply';
  return offline ? 'offline' : 'next';
}

function newestFirst(one: { at: string }, other: { at: string }): number {
  return compareTexts(other.at, one.at);
}
