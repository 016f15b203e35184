import { useMemo, useSyncExternalStore } from 'react';
import type { TranscriptTurn } from '../../../../main/library/transcript/transcript-turn.ts';
import type { FollowTurn } from '../../../conversation/messages/agents/thread-folds.ts';
import type { PendingChatTurn } from '../../state/chat-turns.ts';
import type { NorivaChat } from '../../state/noriva-chat.ts';
import { streamedIn } from '../../state/use-noriva-chat.ts';
import { mergeRunning } from '../rules/merge-running.ts';

/** A turn that streams, and the rows that the chat already holds of it. */
export interface Running {
  chat: NorivaChat;
  turn: PendingChatTurn;
  ofTask: readonly TranscriptTurn[];
}

const hearNothing = () => () => {};

/** A saved piece of the running reply goes on with the words that stream. No other row listens to them. */
export function useMergedRow(row: FollowTurn, running: Running | undefined): FollowTurn {
  const live = useSyncExternalStore(
    running?.chat.turns.subscribe ?? hearNothing,
    () => running && streamedIn(running.chat.turns.get(), running.turn),
  );
  return useMemo(() => {
    if (!live || !running) return row;
    // The task's rows are kept from read to read apart from the feed's, so this one may be there as a copy.
    const own = running.ofTask.find(({ position }) => position === row.position);
    return { ...row, ...(own && mergeRunning(live, running.ofTask).rows.get(own)) };
  }, [row, live, running]);
}
