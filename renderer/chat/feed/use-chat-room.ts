/*
 * Turns the transcript rows of a chat into what its feed needs to show the people and agents in
 * it. The rows become entries, the entries become a room, and the room is returned together with a
 * lookup for names and one handler that opens threads. On the side, the sessions at work are told
 * to the caller as a single string.
 */
import { useEffect, useEffectEvent, useMemo } from 'react';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { useWhoIs } from '../../composer/recipients/who-is.ts';
import { replyCardId } from '../../conversation/card-anchors.ts';
import type { ThreadChips } from '../../conversation/messages/threads/recipient-state.ts';
import { chatEntriesOf } from '../../conversation/rooms/chat-entries.ts';
import { NORIVA } from '../../conversation/rooms/room.ts';
import { useRoomOf } from '../../conversation/rooms/use-room.ts';
import { useStableActions } from '../../kit/page/use-stable-actions.ts';
import type { FeedInputs } from './feed-inputs.ts';

type RoomInputs = Pick<FeedInputs, 'proposals' | 'onOpenChat' | 'onOpenThread' | 'onRowsWorking'>;

export type ChatRoom = Required<ThreadChips>;

/** Who takes part in a chat, what they have read, and how their threads are opened. */
export function useChatRoom(
  { sessionId, proposals, onOpenChat, onOpenThread, onRowsWorking }: RoomInputs & { sessionId: string },
  rows: readonly TranscriptTurn[],
  replying: boolean,
): ChatRoom {
  // Names are looked up only if proposals are on and some row has a thread or was forwarded.
  const namesOthers = useMemo(() => rows.some(({ thread, forwarded }) => thread || forwarded), [rows]);
  const whoIs = useWhoIs(proposals && namesOthers);
  const entries = useMemo(() => {
    // This chat and every session of the NORIVA provider share one stamp, while any other session
    // keeps its own id.
    const stampOf = (id: string) =>
      id === sessionId || whoIs({ sessionId: id }).provider === NORIVA ? NORIVA : id;
    return chatEntriesOf(rows, replyCardId, sessionId, stampOf);
  }, [rows, sessionId, whoIs]);
  const room = useRoomOf(entries, NORIVA, true, sessionId, replying);

  const tell = useEffectEvent(onRowsWorking);
  // Sorted and without duplicates, so the effect runs only when the set itself changes: b and a at
  // work with a answered give "a b".
  const atWork = proposals ? [...new Set([...room.working, ...room.answeredHere])].sort().join(' ') : '';
  useEffect(() => {
    tell(atWork);
  }, [atWork]);
  // The cleanup tells an empty string at unmount, so no session stays reported as working once the
  // feed is gone.
  useEffect(() => () => tell(''), []);

  const { onOpen } = useStableActions({
    onOpen: (id: string, isChat: boolean) => (isChat ? onOpenChat : onOpenThread)?.(id),
  });
  return useMemo(() => ({ whoIs, room, onOpen }), [whoIs, room, onOpen]);
}
