/** The one line in which a window says that the main chat was changed, or couldn't be. */
import { createStore, useStore } from '../../kit/data/store.ts';
import { PAGE_NOTICE_MS } from '../../kit/page/page-notice.ts';
import { endInTime } from '../../kit/page/use-expiring.ts';

export interface MainChatUndo {
  /** The main chat before. */
  sessionId: string;
  /** It is brought back only while this is still the main chat. */
  ifMainChat: string;
}

export type MainChatNotice =
  { kind: 'set'; title: string; undo?: MainChatUndo } | { kind: 'failed'; text: string };

const notice = createStore<MainChatNotice | undefined>(undefined);
let callOff = () => {};

export const MainChatNoticeStore = {
  get: notice.get,
  show(next?: MainChatNotice) {
    callOff();
    if (next) callOff = endInTime(PAGE_NOTICE_MS, () => notice.set(undefined));
    notice.set(next);
  },
};

export function useMainChatNotice(): MainChatNotice | undefined {
  return useStore(notice);
}

export function showMainChatFailure(text: string) {
  MainChatNoticeStore.show({ kind: 'failed', text });
}

export function forgetMainChatNotice() {
  MainChatNoticeStore.show(undefined);
}
