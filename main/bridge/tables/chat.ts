/*
 * Declares the requests of a chat: sending a message, answering what the chat asks, and handling
 * the tasks that wait in its queue. A chat id says where a message goes, and a task id says which
 * piece of work to retry, stop or remove. `queue` reads the state once, and the
 * `chat.onQueueChanged` event tells of later changes.
 */
import type { ChatQueue, ChatStopOutcome, RemoveOutcome } from '../../chat/chat-queue.ts';
import type {
  ApprovalAnswerDraft,
  ApprovalAnswered,
  AskAnswerDraft,
  AuthorizationResumed,
  ChatSendOptions,
  ChatSendResult,
  ConnectorResume,
  ResumeSent,
} from '../../chat/chat-send.ts';
import { request } from './operation.ts';

/**
 * The chat id comes first in `send` and can't be left out, only be `undefined`: `send(undefined,
 * 'Hello')` starts a chat, while `send('Hello')` doesn't type-check. In `create` the chat id is
 * the third optional argument, so giving just that one takes two `undefined` before it. `stop`
 * names the task first and the chat second, the reverse of `remove`; since both ids are strings, a
 * swap passes the type checker.
 */
export const chat = {
  /** Without a chat, the message starts one. */
  send: request<(chatId: string | undefined, message: string, options?: ChatSendOptions) => ChatSendResult>(
    3,
  ),
  create: request<(key?: string, parent?: string, chatId?: string) => { sessionId: string }>(3),
  answerAsk: request<(chatId: string, answer: AskAnswerDraft) => ResumeSent>(2),
  answerApproval: request<(chatId: string, answer: ApprovalAnswerDraft) => ApprovalAnswered>(2),
  resumeAuthorization: request<(chatId: string, control: ConnectorResume) => AuthorizationResumed>(2),
  retry: request<(taskId: string) => void>(1),
  stop: request<(taskId: string, chatId?: string) => ChatStopOutcome>(2, { mayEndEarly: true }),
  queue: request<(chatId: string) => ChatQueue>(1),
  remove: request<(chatId: string, taskId: string) => RemoveOutcome>(2),
};
