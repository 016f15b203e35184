/** A message into a thread that exists. Each kind of thread takes it in its own form. */
import type { AgentSendOutcome } from '../../../main/agents/messages/agent-send.ts';
import { present } from '../../../main/base/values/stored-values.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { ChatSendResult } from '../../../main/chat/chat-send.ts';
import type { ContextPart, MessageComposition } from '../../../main/conversation/message/composition.ts';
import type { CarriedItem } from '../../composer/draft/carried-item.ts';
import type { NamedThread } from '../../composer/recipients/mention-setup.ts';
import type { ThreadRecipient } from '../../composer/recipients/recipient.ts';
import { compositionFor } from '../../composer/sending/composition-for.ts';
import { quotedWords, startMessage } from '../../composer/sending/quoted-words.ts';
import type { AttemptIds } from '../../composer/sending/send-attempts.ts';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';
import { filesOption } from './files-option.ts';
import { norivaMessage } from './noriva-message.ts';

export interface ThreadSendOptions {
  /** The thread that it is written in. The answer comes back there. */
  from?: string;
  /** The text as it was prepared for a coding agent. */
  agentWords?: string;
  /** Sessions and to-dos go as context, not as text. */
  carry?: boolean;
  /** With the marks of its pills. */
  draft?: string;
  /**
   * More than one makes a message to a chat go as a composition.
   */
  mentions?: readonly NamedThread[];
}

type ThreadSent = ChatSendResult | AgentSendOutcome;
type Api = Pick<BridgeObject, 'agents' | 'chat' | 'files' | 'library'>;

/**
 * The options together with the recipient and the message, so that sending and the check for a
 * waiting message work from the same ids.
 */
interface ThreadSend extends ThreadSendOptions {
  to: string;
  name: string;
  ids: AttemptIds;
  words: string;
  items: readonly CarriedItem[];
}

/**
 * Picks the form by provider; whatever is neither of the two named ones is treated as a coding
 * agent. Being async, it turns what the helpers throw at once into a rejection.
 */
export async function sendToThread(
  api: Api,
  { sessionId, provider }: Pick<ThreadRecipient, 'sessionId' | 'provider'>,
  ids: AttemptIds,
  words: string,
  items: readonly CarriedItem[],
  options: ThreadSendOptions = {},
): Promise<ThreadSent> {
  // The options are spread first, so they can't replace the recipient, ids or words.
  const send = { ...options, to: sessionId, name: providerNameOf(provider), ids, words, items };
  if (provider === 'noriva') return toNoriva(api, send);
  return provider === 'tovra' ? toTovra(api, send) : toAgent(api, send);
}

/**
 * What an outage holds up stands in its thread, and goes once the line is back. Left in the field as well, it would
 * seem unsent for ever, and go once more with whatever is typed behind it.
 */
export async function unlessItWaits<Result>(sending: Promise<Result>, waits: () => Promise<boolean>) {
  // The sending has already begun when it is passed in, whereas `waits` is a function, so the
  // thread is read only after a failure.
  try {
    return await sending;
  } catch (failure) {
    // A check that fails itself counts as not waiting, so the caller gets the failure of the
    // sending and not that of the check.
    if (await waits().catch(() => false)) return { kept: true } as const;
    throw failure;
  }
}

/**
 * Looks for the message under `messageId`, because `handToAgent` sends that as the client's id.
 * Chats are searched by `requestId` instead.
 */
async function waitsForAgent({ agents }: Api, { to, ids }: ThreadSend): Promise<boolean> {
  const conversation = await agents.getConversation(to);
  if (!conversation || conversation.provider === 'tovra') return false;
  return conversation.messages.some(
    (message) => message.kind === 'user' && message.taskId === ids.messageId && message.goesAgain,
  );
}

/**
 * The ids must match the `taskId` that the chat was sent, which is the request id. A record
 * without `pending`, or with none that goes again, means that the failure stands.
 */
export async function waitsInChat(
  { library }: Pick<Api, 'library'>,
  { to, ids }: Pick<ThreadSend, 'to' | 'ids'>,
): Promise<boolean> {
  const chat = await library.getSession(to);
  if (!('pending' in chat)) return false;
  return chat.pending?.some(({ taskId, goesAgain }) => taskId === ids.requestId && goesAgain) === true;
}

/**
 * Sends the words as text with references, and adds either a composition or a plain `replyTo`, not
 * both.
 */
async function toNoriva(api: Api, send: ThreadSend): Promise<ThreadSent> {
  const { to, from, name, ids, words, items, carry, mentions = [] } = send;
  // Files go into the folder of the chat that gets the message, so `to` is passed along.
  const prepared = await ids.once(() => norivaMessage(api, words, items, to));
  const { message, replyTo } = quotedWords(prepared.message, ids.quote, {
    to,
    here: from,
    items,
    mention: name,
  });
  const source = from ? { sessionId: from, messageId: ids.messageId } : undefined;
  // Without an origin there is no composition. With one, two mentions are enough, or one uploaded
  // file if `carry` is set; a single mention with a file but no `carry` still goes with `replyTo`.
  const composes = from && (mentions.length > 1 || (carry && prepared.uploadedIds.length > 0));
  const form = composes
    ? { composition: withFiles(compositionOf(send, words, from), prepared.uploadedIds) }
    : { replyTo };
  const options = present({ accepted: true as const, taskId: ids.requestId, source, ...form });
  return unlessItWaits(api.chat.send(to, message, options), () => waitsInChat(api, send));
}

/** A library file keeps its id when it is attached, so these are all the files of the message. */
function withFiles(composition: MessageComposition, fileIds: readonly string[]): MessageComposition {
  // Keyed by the lower-case id, so "A1" and "a1" become one part, which keeps the later spelling.
  const files = new Map(
    fileIds.map((id): [string, ContextPart] => [id.toLowerCase(), { kind: 'context', type: 'file', id }]),
  );
  return { ...composition, parts: [...composition.parts, ...files.values()] };
}

function toTovra(api: Api, send: ThreadSend): Promise<ThreadSent> {
  const { to, from, name, ids, words, items } = send;
  // Thrown before anything is sent, so it bypasses the check for a waiting message.
  if (items.length > 0) throw new Error(t('chat.mention-tovra-words-only'));
  const { message, replyTo } = quotedWords(words, ids.quote, { to, here: from, mention: name });
  const options = present({ accepted: true as const, taskId: ids.requestId, replyTo });
  return unlessItWaits(api.chat.send(to, message, options), () => waitsInChat(api, send));
}

/**
 * `handToAgent` runs first as an argument, so a file that it refuses throws before `unlessItWaits`
 * is entered.
 */
function toAgent(api: Api, send: ThreadSend): Promise<ThreadSent> {
  return unlessItWaits(handToAgent(api, send), () => waitsForAgent(api, send));
}

function handToAgent(api: Api, send: ThreadSend): Promise<AgentSendOutcome> {
  const { to, from, name, ids, items, carry } = send;
  const text = send.agentWords ?? send.words;
  const options = { accepted: true, clientMessageId: ids.messageId, ...filesOption(items) } as const;
  // Either one calls for a composition. With `carry` but no `from`, the thread counts as its own
  // source.
  if (from || carry) {
    const sourceSessionId = from ?? to;
    const composition = compositionOf(send, text, sourceSessionId);
    return api.agents.send(to, text, { ...options, sourceSessionId, composition });
  }
  // Only a quote from this same thread becomes a reply: one from thread "b" in a message to "a"
  // gives undefined.
  const replyTo = ids.quote?.conversationId === to ? { messageId: ids.quote.messageId } : undefined;
  const { words } = startMessage(text, undefined, items, undefined, name);
  return api.agents.send(to, words, present({ ...options, replyTo }));
}

/**
 * `words` is passed apart from the send because the callers differ: chats give the words as typed,
 * agents the prepared text if there is one.
 */
function compositionOf({ to, ids, items, draft, mentions }: ThreadSend, words: string, from: string) {
  return compositionFor({ words, draft, items, mention: to, mentions, from, quote: ids.quote });
}
