import type { MessagePlace } from '../../chat/chat-queue.ts';
import type { HandedSource, HandedTodo } from '../../conversation/message/handed-context.ts';
import type { ConversationAgent, ConversationProvider } from '../../conversation/threads/agent-providers.ts';
import type { AgentSendFile } from '../../files/send-file.ts';
import type { FolderOffer, ListedFolder } from '../folders/shared-folder.ts';

/** A start either made the conversation or needs a folder on this computer first. */
export type ConversationStarted = { sessionId: string } | { needsFolder: FolderNeed };

export interface FolderNeed {
  provider: ConversationProvider;
  folders: ListedFolder[];
  /** Where the agent worked lately. */
  detected?: FolderOffer;
}

/** The back end chooses the folder, by the words of the to-do when there is one. */
export interface HandOff {
  todoId?: string;
}

export interface ThreadOptions {
  source?: MessagePlace;
  parent?: string;
  workspaceId?: string;
  requestId?: string;
  id?: string;
}

/** A to-do, a session or a file that a message brings along. */
export type CarriedTodo = Pick<HandedTodo, 'id' | 'title'>;
export type CarriedSource = Pick<HandedSource, 'kind' | 'id'>;

/** A new conversation with its first message. A retry repeats the request id and finishes the first start. */
export interface ThreadRequest {
  provider: ConversationAgent;
  workspaceId?: string;
  handOff?: true;
  todo?: CarriedTodo;
  todos?: CarriedTodo[];
  parent?: string;
  accepted?: true;
  words: string;
  requestId: string;
  messageId: string;
  /** A message of the parent. */
  replyTo?: string;
  id?: string;
  files?: AgentSendFile[];
  sources?: CarriedSource[];
}
