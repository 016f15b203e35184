/**
 * The account has one current conversation, which follows the user from window to window and from device to device.
 * A window says which conversation the user chose in it, and goes along when they have moved on elsewhere. Coming
 * back to a page that was left lying there is no choice: the window asks first.
 */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ConversationTarget, MovedOn } from '../../../main/chat/current-conversation.ts';
import type { Page } from '../navigation/page.ts';

export interface Situation {
  /** Nothing while no conversation is shown that others could know of. */
  shownId?: string;
  page: Page;
  mainChatId?: string;
  /** The window is shown, and somebody is there. */
  inView: boolean;
  moveOn: (place: 'main' | ConversationTarget) => void;
}

interface FollowerDeps {
  conversation: Pick<BridgeObject['conversation'], 'select' | 'renew' | 'movedOn'>;
  /** The page that the window came up with, unless it was opened for that page. */
  leftLying?: Page;
}

export type ConversationFollower = ReturnType<typeof createConversationFollower>;

export function createConversationFollower({ conversation, leftLying }: FollowerDeps) {
  let now: Situation | undefined;
  /** The page that was shown when the window last went out of view. */
  let away = leftLying;
  /** The next change of the conversation is the window's own move. */
  let moved = false;
  let asked = 0;

  const isChosen = ({ page }: Situation) => page !== away;

  function see(next: Situation) {
    const last = now;
    now = next;
    if (next.inView !== (last?.inView ?? false)) {
      if (next.inView) report(next, isChosen(next));
      else if (last?.shownId) away = last.page;
    } else if (next.inView && last && next.shownId !== last.shownId) {
      const isOwnMove = moved;
      moved = false;
      if (!isOwnMove) report(next, next.page !== last.page || isChosen(next));
    }
  }

  function report({ shownId }: Situation, chosen: boolean) {
    asked += 1;
    const asking = asked;
    if (!shownId) return;
    if (chosen) conversation.select(shownId).catch(() => {});
    else follow(conversation.renew(shownId, true), () => asking === asked);
  }

  /** An answer that comes late, when the user is elsewhere again, moves nothing. */
  async function follow(answer: Promise<MovedOn>, isWanted: () => boolean = () => true) {
    const page = now?.page;
    const place = await answer.catch(() => undefined);
    if (!place || !isWanted() || !now?.inView || now.page !== page) return;
    const { shownId, mainChatId, moveOn } = now;
    if (shownId === (place === 'main' ? mainChatId : place.sessionId)) return;
    moved = true;
    moveOn(place);
  }

  function ask(question: (shownId: string) => Promise<MovedOn>) {
    if (now?.inView && now.shownId) follow(question(now.shownId));
  }

  return {
    see,
    /** The conversation is still on screen. */
    renew: () => ask((shownId) => conversation.renew(shownId, false)),
    /** Somewhere the current conversation has become another one. */
    changed: () => ask((shownId) => conversation.movedOn(shownId)),
  };
}
