/**
 * The account has one current conversation, which follows the user from device to device. A window says which
 * conversation the user chose in it, and goes along when another device has a later choice. Coming back to a page that
 * was left lying there is none: the window asks first. Writing on that page is one.
 *
 * What was chosen in another window of this computer moves no window: two can show two conversations.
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
  isWriting: () => boolean;
  /** The page that the window came up with, unless it was opened for that page. */
  leftLying?: Page;
}

export type ConversationFollower = ReturnType<typeof createConversationFollower>;

export function createConversationFollower({ conversation, isWriting, leftLying }: FollowerDeps) {
  let now: Situation | undefined;
  /** The page that nobody chose in this window: it was left lying there, or the window went along to it. */
  let unchosen = leftLying;
  /** The next change of the conversation is the window's own move. */
  let moved = false;
  /** The current conversation is another one, and the window has stayed all the same. */
  let hasStayed = false;
  let asked = 0;

  const isChosen = ({ page }: Situation) => page !== unchosen;

  function see(next: Situation) {
    const last = now;
    now = next;
    if (next.inView !== (last?.inView ?? false)) {
      if (next.inView) report(next, isChosen(next));
      else if (last?.shownId) unchosen = last.page;
    } else if (next.inView && last && next.shownId !== last.shownId) {
      const isOwnMove = moved;
      moved = false;
      if (isOwnMove) unchosen = next.page;
      else report(next, next.page !== last.page || isChosen(next));
    }
  }

  function report({ shownId }: Situation, chosen: boolean) {
    asked += 1;
    if (!shownId) return;
    if (!chosen) return follow(conversation.renew(shownId, true));
    hasStayed = false;
    conversation.select(shownId).catch(() => {});
  }

  /** An answer that comes late, when the user is elsewhere again or writes, moves nothing. */
  async function follow(answer: Promise<MovedOn>) {
    const [page, asking] = [now?.page, asked];
    const place = await answer.catch(() => undefined);
    if (!place || asking !== asked || !now?.inView || now.page !== page) return;
    const { shownId, mainChatId, moveOn } = now;
    if (shownId === (place === 'main' ? mainChatId : place.sessionId)) return;
    // The main chat is what is left when the other window's conversation has ended.
    if (isWriting() || (place === 'main' ? hasStayed : place.chosenHere)) {
      hasStayed = true;
      return;
    }
    moved = true;
    moveOn(place);
  }

  function ask(question: (shownId: string) => Promise<MovedOn>) {
    if (now?.inView && now.shownId) follow(question(now.shownId));
  }

  return {
    see,
    /** Somebody is about to write: what was asked before that leads away no more. */
    pressed() {
      asked += 1;
    },
    /** Whoever writes in a window has chosen what it shows. */
    written() {
      asked += 1;
      if (!now || (isChosen(now) && !hasStayed)) return;
      unchosen = undefined;
      if (now.inView) report(now, true);
    },
    /** The conversation is still on screen. */
    renew: () => ask((shownId) => conversation.renew(shownId, false)),
    /** Somewhere the current conversation has become another one. */
    changed: () => ask((shownId) => conversation.movedOn(shownId)),
  };
}
