import { useLayoutEffect, useState } from 'react';
import { moveWholeDraft } from '../../composer/draft/move-whole-draft.ts';
import { norivaDraftKey } from '../../composer/draft/unsent-drafts.ts';
import type { MainChat } from '../../kit/threads/main-chat.ts';
import { update } from '../navigation/history.ts';
import type { Page } from '../navigation/page.ts';
import { updateTab, type WindowTab } from '../navigation/window-tabs.ts';
import type { ChangeTabs } from '../tabs/use-window-tabs.ts';
import { mainChatDraftKey, mainChatView, namesNoThread } from './main-chat-view.ts';

/**
 * A page that shows the main chat without saying so gets its address before anyone sees it, so that everything finds
 * the conversation by its id. That is no new page: the answer is the one that the user went to.
 */
export function useMainChatName(front: WindowTab, mainChat: MainChat | undefined, change: ChangeTabs): Page {
  const [unnamed] = useState(() => new WeakMap<Page, Page>());
  const { id, navigation } = front;
  const { page } = navigation;

  useLayoutEffect(() => {
    if (!mainChat || !namesNoThread(page.view)) return;
    // What was written before it was known which chat this is.
    moveWholeDraft(norivaDraftKey(), mainChatDraftKey(mainChat));
    const named = update(navigation, (shown) => ({
      ...shown,
      view: { ...shown.view, ...mainChatView(mainChat) },
    }));
    unnamed.set(named.page, unnamed.get(page) ?? page);
    change((tabs) => updateTab(tabs, id, (current) => (current === navigation ? named : current)));
  }, [unnamed, id, navigation, page, mainChat, change]);

  return unnamed.get(page) ?? page;
}
