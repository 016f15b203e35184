import type { AgentConversation } from '../../../main/agents/threads/agent-conversation.ts';
import type { AnyConversation } from '../../../main/agents/threads/conversation-news.ts';
import { present } from '../../../main/base/values/stored-values.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { useApi } from '../../kit/api.tsx';
import type { CachedRead } from '../../kit/data/cached-read.ts';
import { ofSession } from '../../kit/data/library-changes.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import { conversationKey, useConversationReader } from '../../kit/threads/use-conversation.ts';
import type { StartingThread } from '../../window/navigation/shell-view.ts';
import type { AgentConversationViewProps } from './pane-inputs.ts';

/** What the pane shows: a stored conversation, a computer's own thread, or what stands for one that is being started. */
export function usePaneRead({
  sessionId,
  thread,
  starting,
}: AgentConversationViewProps): CachedRead<AnyConversation | null> {
  const { agents } = useApi();
  const readStored = useConversationReader();
  async function load() {
    if (starting) return placeholderOf(starting);
    return thread ? agents.readComputerThread(thread) : readStored(sessionId);
  }
  return useAsync(
    load,
    conversationKey(starting?.key ?? sessionId),
    starting ? [] : ['sessions', 'events'],
    thread ? undefined : ofSession(sessionId),
  );
}

function placeholderOf({
  key,
  provider,
  deviceId = '',
  workspaceLabel,
  workspaceId,
}: StartingThread): AnyConversation {
  const thread = { sessionId: key, title: providerName(provider), messages: [], unread: false };
  if (provider === 'tovra') return { ...thread, provider };
  return present<AgentConversation>({
    ...thread,
    provider,
    deviceId,
    workspaceLabel,
    workspaceId,
    starting: true,
  });
}
