/** Where the window shows the main chat. */
import { agentDraftKey } from '../../composer/draft/draft-keys.ts';
import { norivaDraftKey } from '../../composer/draft/unsent-drafts.ts';
import type { MainChat } from '../../kit/threads/main-chat.ts';
import { isChatView, MAIN_CHAT, type ShellView } from '../navigation/shell-view.ts';

/** The view of a main chat; without a thread it is whatever the main chat is. */
export function mainChatView(thread?: { sessionId: string; kind: string }): ShellView {
  if (!thread) return MAIN_CHAT;
  const { sessionId, kind } = thread;
  return kind === 'agent'
    ? { section: 'noriva', conversationId: sessionId }
    : { section: 'noriva', topic: sessionId };
}

/** A view of the chat section that names neither a chat nor a conversation shows the main chat. */
export function namesNoThread(view: ShellView): boolean {
  return isChatView(view) && !view.topic && !view.conversationId;
}

export function mainChatDraftKey(mainChat: MainChat | undefined): string {
  return mainChat?.kind === 'agent' ? agentDraftKey(mainChat.sessionId) : norivaDraftKey(mainChat?.sessionId);
}
