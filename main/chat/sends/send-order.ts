/**
 * Keeps the messages of a chat in the order in which they were written. They are looked up, wait for their chat and
 * for a position all at the same time, and finish that in any order; only the writing of the frame takes turns.
 */
import { deferred } from '../../base/deferred.ts';
import type { ChatSend } from '../../conversation/message-list/kept-writes.ts';

export interface SendOrder {
  /** Later messages of the same chat wait until the returned function is called; without a message, all do. */
  hold: (write?: ChatSend) => () => void;
  /** The end of something that goes before this message; nothing when it is its turn. */
  ahead: (write: ChatSend) => Promise<void> | undefined;
}

export function createSendOrder(chatOf: (sessionId: string) => string): SendOrder {
  const holds = new Set<{ write?: ChatSend; over: Promise<void> }>();

  function goesBefore(one: ChatSend, other: ChatSend): boolean {
    const isSameChat = chatOf(one.body.sessionId) === chatOf(other.body.sessionId);
    return one.at < other.at && one.key !== other.key && isSameChat;
  }

  return {
    hold(write) {
      const { promise: over, resolve } = deferred();
      const hold = { write, over };
      holds.add(hold);
      return () => {
        holds.delete(hold);
        resolve();
      };
    },
    /** The nearest one: a long line then moves up by one at a time, and doesn't wake as a whole. */
    ahead: (write) => [...holds].findLast((hold) => !hold.write || goesBefore(hold.write, write))?.over,
  };
}
