/*
 * Turns a page's chat requests into calls on the chat service, checking the arguments on the way.
 * Answers to cards take another path, through handlers built from the same deps. A send reads its
 * options twice: first to decide whether the text may be empty, then to build the options that the
 * service gets. Both steps finish before the service is called, so a refused option means that
 * nothing is sent.
 */
import { present, recordOf, type StoredRecord } from '../../base/values/stored-values.ts';
import type { CardAnswersDeps } from '../../chat/card-answers.ts';
import type { ChatSendOptions, ChatSendResult, ResumeControl } from '../../chat/chat-send.ts';
import { NO_LONGER_PENDING } from '../../chat/chat-send.ts';
import { compositionOf, replyMessageId } from '../checks/messages.ts';
import { boundedString, fail, optional, trimmed, uuid } from '../checks/values.ts';
import { type Handlers, handle, type Later, type ServiceOf } from '../handler.ts';
import { MAX_CHAT_MESSAGE } from '../limits.ts';
import type { IpcInvoke } from '../tables/requests.ts';
import { cardAnswerHandlers } from './card-answers.ts';

type Chat = typeof IpcInvoke.chat;
type Operations = ServiceOf<Chat>;

/**
 * The picked operations keep the types of the request table, while send and retry have their own:
 * the handlers below reshape what the page gives or gets for these two.
 */
export interface ChatService extends Pick<Operations, 'stop' | 'queue' | 'remove'> {
  send: (
    chatId: string | undefined,
    message: string,
    options?: ChatSendOptions & { control?: ResumeControl },
  ) => Later<ChatSendResult>;
  /** False when this computer no longer holds the message. */
  retry: (taskId: string) => Later<boolean>;
  create?: Operations['create'];
}

export interface ChatDeps extends CardAnswersDeps {
  chat: ChatService;
}

export function chatHandlers(deps: ChatDeps): Handlers<Chat> {
  const { chat } = deps;
  const cards = cardAnswerHandlers(deps);
  return {
    send: handle((given, message, options) => {
      const chatId = optional(given, uuid);
      const words = messageText(message, recordOf(options));
      return chat.send(chatId, words, sendOptions(recordOf(options)));
    }),
    create: handle((key, parent, chatId) => {
      // A service may come without this operation. The request then throws before its arguments
      // are looked at.
      if (!chat.create) throw new Error('Chat creation is unavailable.');
      return chat.create(
        optional(key, (text) => boundedString(text, 100, 'key')),
        optional(parent, uuid),
        optional(chatId, uuid),
      );
    }),
    answerAsk: handle((chatId, answer) => cards.answerAsk(chatId, answer)),
    answerApproval: handle((chatId, answer) => cards.answerApproval(chatId, answer)),
    resumeAuthorization: handle((chatId, control) => cards.resumeAuthorization(chatId, control)),
    retry: handle(async (taskId) => {
      // The false is turned into an error, so the page sees a failed request and needs no result
      // to inspect.
      if (!(await chat.retry(uuid(taskId)))) throw new Error(NO_LONGER_PENDING);
    }),
    stop: handle((taskId, chatId) => chat.stop(uuid(taskId), optional(chatId, uuid))),
    queue: handle((chatId) => chat.queue(uuid(chatId))),
    remove: handle((chatId, taskId) => chat.remove(uuid(chatId), uuid(taskId))),
  };
}

/** A reply, or what was composed, can say everything by itself. */
function messageText(value: unknown, { replyTo, composition }: StoredRecord): string {
  const text = trimmed(value);
  // Only presence counts here. What the reply or composition holds is checked by sendOptions,
  // which runs next.
  const mayBeEmpty = replyTo !== undefined || composition !== undefined;
  // Blank text with a reply becomes '' and passes as it is. Without a reply or composition, it
  // goes through the bounded check like other text.
  return text === '' && mayBeEmpty ? text : boundedString(text, MAX_CHAT_MESSAGE, 'message');
}

function sendOptions(given: StoredRecord): ChatSendOptions | undefined {
  const { composition, taskId, replyTo } = given;
  // A composition must come with a task id and without a reply. { composition, taskId } passes,
  // while { composition } alone or with a replyTo added is refused.
  if (composition !== undefined && (taskId === undefined || replyTo !== undefined)) return fail('message');
  // For accepted, only the literal true counts: false, 1 or "true" become undefined, the same as
  // when nothing was given.
  const options = present<ChatSendOptions>({
    composition: optional(composition, (composed) => compositionOf(composed, false)),
    replyTo: optional(replyTo, (reply) => ({ messageId: replyMessageId(reply) })),
    parent: optional(given.parent, uuid),
    taskId: optional(taskId, uuid),
    chatId: optional(given.chatId, uuid),
    source: optional(given.source, messagePlace),
    accepted: given.accepted === true ? true : undefined,
  });
  // With nothing given, the service gets undefined instead of an empty object, so it has one form
  // of "no options" to handle.
  return Object.keys(options).length > 0 ? options : undefined;
}

/**
 * Both ids are required once a source is given; half a place is refused.
 */
function messagePlace(value: unknown): ChatSendOptions['source'] {
  const { sessionId, messageId } = recordOf(value);
  return { sessionId: uuid(sessionId), messageId: uuid(messageId) };
}
