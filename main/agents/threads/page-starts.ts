/** What goes with a page's message or start: the to-do shows as handed over, and banners may tell of the answer. */
import type { ConversationActivity } from '../../chat/current-conversation.ts';
import type { ConversationProvider } from '../../conversation/threads/agent-providers.ts';
import type { Library } from '../../library/library.ts';
import type { AgentSendOptions } from '../messages/agent-send.ts';
import type { AgentSends } from '../messages/agent-sends.ts';
import type { CarriedTodo, HandOff, ThreadOptions, ThreadRequest } from './conversation-start.ts';
import { type ConversationStarter, HAND_OFF } from './conversation-starter.ts';
import type { ThreadStarter } from './thread-starter.ts';

export interface PageStartsDeps {
  agentSends: Pick<AgentSends, 'send'>;
  conversations: Pick<ConversationStarter, 'start'>;
  threadStarter: Pick<ThreadStarter, 'start'>;
  library: Pick<Library, 'handingTodo'>;
  report: (activity: ConversationActivity) => void;
  askToNotify: () => void;
}

export function createPageStarts(deps: PageStartsDeps) {
  const { agentSends, conversations, threadStarter, library, report, askToNotify } = deps;

  return {
    async send(sessionId: string, text: string, options?: AgentSendOptions) {
      const outcome = await agentSends.send(sessionId, text, options);
      report({ kind: 'message', sessionId });
      askToNotify();
      return outcome;
    },

    async createConversation(
      provider: ConversationProvider,
      handOff?: HandOff,
      todo?: CarriedTodo,
      computer?: string,
      { workspaceId, ...thread }: ThreadOptions = {},
    ) {
      const chosen = handOff ? { ...handOff, ...HAND_OFF } : workspaceId;
      const start = () => conversations.start({ ...thread, provider, chosen, todo, computer });
      if (!todo) return start();
      const started = await library.handingTodo(todo.id, provider, start);
      askToNotify();
      return started;
    },

    startThread({ requestId, files, accepted, ...intent }: ThreadRequest) {
      const start = () => threadStarter.start(requestId, intent, files, accepted);
      if (!intent.todo) return start();
      askToNotify();
      return library.handingTodo(intent.todo.id, intent.provider, start);
    },
  };
}
