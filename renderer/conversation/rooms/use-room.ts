/*
 * Builds a room from its messages and the lists of threads. The hooks turn messages into entries,
 * fetch the lists and memoize the result; `roomOf` does the actual work without React, so it can
 * also be called directly. Until both entries and conversations are there, callers get the empty
 * room.
 */
import { useMemo } from 'react';
import type { ConversationMessage } from '../../../main/conversation/message-list/conversation-message.ts';
import { useSame } from '../../kit/data/use-same.ts';
import { useThreads } from '../../kit/threads/use-threads.ts';
import { answeredBy, answeredHere, waitingOn } from './answers.ts';
import { entriesOf } from './entries.ts';
import { readByOf } from './receipts.ts';
import { NO_ROOM, type Room, type RoomEntry, type ThreadRows } from './room.ts';
import { threadRowsOf } from './thread-rows.ts';

/** The room of the agent conversation `self`. */
export function useRoom(messages: readonly ConversationMessage[] | undefined, self: string): Room {
  const entries = useSame(useMemo(() => messages && entriesOf(messages, self), [messages, self]));
  return useRoomOf(entries, self);
}

/** A product chat's room has the product AI as its key, so it names its session apart, and whether its reply runs. */
export function useRoomOf(
  entries: readonly RoomEntry[] | undefined,
  self: string,
  needed = true,
  sessionId?: string,
  replying = false,
): Room {
  const threads = useThreadRows(needed, sessionId, replying);
  // `NO_ROOM` is one shared object, so what depends on the room doesn't see a new value at each
  // drawing while things load.
  return useMemo(
    () => (entries && threads ? roomOf(entries, self, threads) : NO_ROOM),
    [entries, self, threads],
  );
}

export function roomOf(entries: readonly RoomEntry[], self: string, threads: ThreadRows): Room {
  // This has to come first, since who is waited on and who has answered are both worked out from
  // it.
  const answered = answeredBy(entries);
  const waiting = waitingOn(entries, self, answered);
  return {
    ...threads,
    ready: true,
    readBy: readByOf(entries, self, threads.member),
    answered,
    waiting,
    working: [...waiting.keys()].filter((key) => threads.running(key)),
    answeredHere: answeredHere(entries, self, answered),
  };
}

export function useThreadRows(needed: boolean, sessionId?: string, replying = false): ThreadRows | undefined {
  const { conversations, chats } = useThreads(needed);
  // Only the conversations are waited for. Chats that haven't come yet count as none, so until
  // then their keys don't resolve to members. The session and the flag are separate dependencies
  // because an object made here would be new at each drawing and defeat the memo.
  return useMemo(
    () => conversations && threadRowsOf(conversations, chats ?? [], { sessionId, replying }),
    [conversations, chats, sessionId, replying],
  );
}
