/** Making a thread the main chat, and taking that back. Whatever comes of it is said in the window's notice. */
import { useCallback } from 'react';
import { MAIN_CHAT_ANY_THREAD } from '../../../main/account/feature-flags.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import { useApi } from '../../kit/api.tsx';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { MainChatNoticeStore, type MainChatUndo, showMainChatFailure } from './main-chat-notice.ts';

interface MainChatBridge {
  library: Pick<BridgeObject['library'], 'setMainChat'>;
}

export interface MainChatCandidate {
  /** Or "new", for a new chat with the product AI. */
  sessionId: string;
  title: string;
}

export async function setMainChat({ library }: MainChatBridge, { sessionId, title }: MainChatCandidate) {
  try {
    const outcome = await library.setMainChat(sessionId);
    if (!outcome.ok) return showMainChatFailure(t('main-chat.not-allowed'));
    const { changed, previous, mainChat } = outcome;
    const undo = previous && { sessionId: previous.sessionId, ifMainChat: mainChat.sessionId };
    if (changed) MainChatNoticeStore.show({ kind: 'set', title, undo });
  } catch {
    showMainChatFailure(t('main-chat.set-failed'));
  }
}

export async function undoMainChat({ library }: MainChatBridge, { sessionId, ifMainChat }: MainChatUndo) {
  MainChatNoticeStore.show(undefined);
  await library
    .setMainChat(sessionId, ifMainChat)
    .catch(() => showMainChatFailure(t('main-chat.set-failed')));
}

export function useSetMainChat(): (thread: MainChatCandidate) => void {
  const api = useApi();
  return useCallback((thread) => void setMainChat(api, thread), [api]);
}

/** Whether the menus of threads offer "Set as Main chat". */
export function useMainChatChoice(): boolean {
  return useExperiments().flags[MAIN_CHAT_ANY_THREAD] === true;
}
