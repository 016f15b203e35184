/** Which rows stand for what the window shows. */
import { computerRowId } from '../../kit/threads/session-keys.ts';
import type { OnScreen } from '../inputs.ts';

export interface ShownThreads {
  /** The product AI's main chat fills the page. */
  norivaOn: boolean;
  /** An id, or "new". */
  openTopic?: string;
  /** The rows of what is in the middle. */
  current: string[];
  /** With what is beside it: these are being read, and are never cut from a list. */
  open: string[];
}

export function shownThreads(screen: OnScreen, mainId: string | undefined): ShownThreads {
  const { section, topic, conversationId, threadOnScreen, starting, pane, detailOnScreen } = screen;
  const isChat = section === 'noriva';
  const isCovered = Boolean(detailOnScreen || conversationId || threadOnScreen || starting);
  const norivaOn = isChat && !isCovered && (!topic || topic === mainId);
  const openTopic = isChat ? topic : undefined;
  const chatId = norivaOn ? mainId : openTopic === mainId ? undefined : openTopic;
  const current = [conversationId, chatId, threadOnScreen && computerRowId(threadOnScreen)].flatMap(
    (id) => id ?? [],
  );
  return { norivaOn, openTopic, current, open: pane ? [...current, pane] : current };
}
