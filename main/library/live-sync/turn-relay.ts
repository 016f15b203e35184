/**
 * Brings the turns of this computer's own messages to the pages. While one runs, the page draws it from these updates
 * alone: a change of the stored log would show the same words twice, and is held back. The log is read before the
 * turn's end is told, so that the stored reply is there when the live one goes.
 */
import type { ChatTurnUpdate } from '../../chat/chat-turn.ts';
import { endsTurn } from '../../conversation/events/open-turns.ts';
import type { Library } from '../library.ts';
import type { LibraryChange } from '../library-change.ts';

export interface TurnRelayDeps {
  library: Pick<Library, 'syncChat'>;
  forward: (update: ChatTurnUpdate) => void;
}

export interface TurnRelay {
  update: (update: ChatTurnUpdate) => void;
  /** Whether the change must not reach the pages. */
  holds: (change: LibraryChange) => boolean;
  /**
   * For a sign-out: the ends of the running turns will never be heard, and their chats must not stay hidden. An end
   * that still waits for its log is dropped, since it carries the reply's words.
   */
  clear: () => void;
}

export function createTurnRelay({ library, forward }: TurnRelayDeps): TurnRelay {
  const running = new Set<string>();
  let epoch = 0;

  function finish(update: ChatTurnUpdate): void {
    running.delete(update.sessionId);
    forward(update);
  }

  function finishAfterLog(update: ChatTurnUpdate): void {
    const begun = epoch;
    const { inChat, ...live } = update;
    const tell = (end: ChatTurnUpdate) => () => {
      if (begun === epoch) finish(end);
    };
    // One that is being pulled already may lack the end. Without the log, the page must keep the live turn to show how
    // it ended.
    library.syncChat(update.sessionId, true).then(tell(update), tell(inChat ? live : update));
  }

  return {
    update(update) {
      if (!endsTurn(update.status)) {
        running.add(update.sessionId);
        forward(update);
      } else if (update.status === 'failed' && !update.inChat) finish(update);
      else finishAfterLog(update);
    },
    holds: ({ kind, sessionId }) => kind === 'events' && sessionId !== undefined && running.has(sessionId),
    clear() {
      epoch += 1;
      running.clear();
    },
  };
}
