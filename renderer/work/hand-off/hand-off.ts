/** Hands a to-do, a message or a file to an agent, in a new conversation. */
import type { ThreadRequest } from '../../../main/agents/threads/conversation-start.ts';
import { uuidv7 } from '../../../main/base/identifiers.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentSendFile } from '../../../main/files/send-file.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import type { AskItem } from '../../kit/detail-head/ask-pane.ts';
import { startedSession } from '../../kit/threads/started-session.ts';
import { compareManualOrder, todoGroups } from '../../kit/todos/subtasks.ts';
import { LISTED_STATES } from '../../kit/todos/use-shown-todos.ts';
import { handOffMessage } from './hand-off-message.ts';

export type HandOffPayload = HandedTodo | HandedMessage | { file: AskItem };

export interface HandedTodo {
  todo: Pick<LibraryTodo, 'id' | 'title'>;
  /** Answer only once the back end has it. */
  accepted?: true;
}

export interface HandedMessage {
  message: string;
  files?: AgentSendFile[];
  accepted?: true;
  carried?: Pick<ThreadRequest, 'todo' | 'todos' | 'sources'>;
  /** With it, conversation and message are one request, which a retry repeats. */
  thread?: Pick<ThreadRequest, 'parent' | 'requestId' | 'messageId' | 'replyTo' | 'id'>;
  created?: (sessionId: string) => void;
}

export type HandOff = (
  provider: ConversationProvider,
  payload: HandOffPayload,
  onDispatch?: () => void,
) => Promise<true>;

type Api = Pick<BridgeObject, 'agents' | 'chat' | 'library'>;
type Open = (sessionId: string, payload: HandOffPayload) => void;
type Starting = (provider: ConversationProvider, payload: HandOffPayload) => void;

export function createHandOff(api: Api, open: Open, starting?: Starting): HandOff {
  return async (provider, payload, onDispatch) => {
    onDispatch?.();
    starting?.(provider, payload);
    if ('todo' in payload) open(await handTodo(api, provider, payload), payload);
    else if ('message' in payload) open(await handMessage(api, provider, payload), payload);
    else open(await emptyConversation(api, provider, payload.file), payload);
    return true;
  };
}

async function handTodo(
  api: Api,
  provider: ConversationProvider,
  { todo: { id, title }, accepted }: HandedTodo,
) {
  const todo = { id, title };
  if (provider !== 'tovra') {
    const ids = { requestId: uuidv7(), messageId: uuidv7() };
    return startedSession(
      await api.agents.startThread({ provider, handOff: true, todo, words: '', ...ids, accepted }),
    );
  }
  // Tovra can't read the library: it is told everything in words.
  const [detail, rows] = await Promise.all([api.library.getTodo(id), api.library.listTodos(LISTED_STATES)]);
  const subtasks = (todoGroups(rows).childrenOf.get(id) ?? []).toSorted(compareManualOrder);
  const message = handOffMessage(detail, new Date(), subtasks);
  const sessionId = startedSession(await api.agents.createConversation(provider, undefined, todo));
  await api.chat.send(sessionId, message, { accepted });
  return sessionId;
}

async function handMessage(api: Api, provider: ConversationProvider, payload: HandedMessage) {
  const { message, accepted, carried, thread, created } = payload;
  const files = payload.files?.length ? payload.files : undefined;
  if (thread && provider !== 'tovra') {
    const request = {
      provider,
      handOff: true,
      words: message,
      files,
      accepted,
      ...carried,
      ...thread,
    } as const;
    const sessionId = startedSession(await api.agents.startThread(request));
    created?.(sessionId);
    return sessionId;
  }
  const sessionId = await emptyConversation(api, provider);
  created?.(sessionId);
  if (provider === 'tovra') await api.chat.send(sessionId, message, { accepted });
  else await api.agents.send(sessionId, message, { files, accepted });
  return sessionId;
}

async function emptyConversation({ agents }: Api, provider: ConversationProvider, item?: AskItem) {
  const choice = item?.kind === 'todo' ? { todoId: item.id } : {};
  return startedSession(await agents.createConversation(provider, provider === 'tovra' ? undefined : choice));
}
