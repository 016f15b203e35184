import { useMainChatChoice, useSetMainChat } from '../../conversation/main-chat/set-main-chat.ts';
import { usePageTitle } from '../../kit/page/page-title.tsx';
import { mayBeMainChat } from '../../kit/threads/main-chat.ts';
import { useThreads } from '../../kit/threads/use-threads.ts';
import { t } from '../../kit/translator.ts';
import type { AgentConversationViewProps } from './pane-inputs.ts';

interface Named {
  title: string;
  starting?: true;
  pending?: true;
}

/** What the pane and its window are called: after the thread, unless that is the main chat, which it may become. */
export function usePaneName(inputs: AgentConversationViewProps, conversation: Named) {
  const { sessionId, companion, thread, starting } = inputs;
  const { mainChat, conversations } = useThreads();
  const mayChoose = useMainChatChoice();
  const setMainChat = useSetMainChat();

  const standsAlone = !companion && !thread;
  const isMain = standsAlone && mainChat?.sessionId === sessionId;
  const title = isMain ? t('chat.main-chat') : conversation.title;
  usePageTitle(companion ? undefined : title);

  // Only its row knows whether it works for a to-do or an automation.
  const row = conversations?.find((each) => each.sessionId === sessionId);
  const isFit = !starting && !conversation.starting && mayBeMainChat({ ...row, ...conversation });
  const isOffered = mayChoose && standsAlone && !isMain && isFit;
  return { title, isMain, onSetMain: isOffered ? () => setMainChat({ sessionId, title }) : undefined };
}
