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
  mentions?: readonly NamedThread[];
}

type Api = Pick<BridgeObject, 'agents' | 'chat' | 'files'>;

interface ThreadSend extends ThreadSendOptions {
  to: string;
  name: string;
  ids: AttemptIds;
  words: string;
  items: readonly CarriedItem[];
}

export async function sendToThread(
  api: Api,
  { sessionId, provider }: Pick<ThreadRecipient, 'sessionId' | 'provider'>,
  ids: AttemptIds,
  words: string,
  items: readonly CarriedItem[],
  options: ThreadSendOptions = {},
): Promise<ChatSendResult | AgentSendOutcome> {
  const send = { ...options, to: sessionId, name: providerNameOf(provider), ids, words, items };
  if (provider === 'noriva') return toNoriva(api, send);
  return provider === 'tovra' ? toTovra(api, send) : toAgent(api, send);
}

async function toNoriva(api: Api, send: ThreadSend): Promise<ChatSendResult> {
  const { to, from, name, ids, words, items, carry, mentions = [] } = send;
  const prepared = await ids.once(() => norivaMessage(api, words, items, to));
  const { message, replyTo } = quotedWords(prepared.message, ids.quote, {
    to,
    here: from,
    items,
    mention: name,
  });
  const source = from ? { sessionId: from, messageId: ids.messageId } : undefined;
  const composes = from && (mentions.length > 1 || (carry && prepared.uploadedIds.length > 0));
  const form = composes
    ? { composition: withFiles(compositionOf(send, words, from), prepared.uploadedIds) }
    : { replyTo };
  return api.chat.send(to, message, present({ accepted: true, taskId: ids.requestId, source, ...form }));
}

/** A library file keeps its id when it is attached, so these are all the files of the message. */
function withFiles(composition: MessageComposition, fileIds: readonly string[]): MessageComposition {
  const files = new Map(
    fileIds.map((id): [string, ContextPart] => [id.toLowerCase(), { kind: 'context', type: 'file', id }]),
  );
  return { ...composition, parts: [...composition.parts, ...files.values()] };
}

function toTovra(api: Api, { to, from, name, ids, words, items }: ThreadSend): Promise<ChatSendResult> {
  if (items.length > 0) throw new Error(t('chat.mention-tovra-words-only'));
  const { message, replyTo } = quotedWords(words, ids.quote, { to, here: from, mention: name });
  return api.chat.send(to, message, present({ accepted: true, taskId: ids.requestId, replyTo }));
}

function toAgent(api: Api, send: ThreadSend): Promise<AgentSendOutcome> {
  const { to, from, name, ids, items, carry } = send;
  const text = send.agentWords ?? send.words;
  const options = { accepted: true, clientMessageId: ids.messageId, ...filesOption(items) } as const;
  if (from || carry) {
    const sourceSessionId = from ?? to;
    const composition = compositionOf(send, text, sourceSessionId);
    return api.agents.send(to, text, { ...options, sourceSessionId, composition });
  }
  const replyTo = ids.quote?.conversationId === to ? { messageId: ids.quote.messageId } : undefined;
  const { words } = startMessage(text, undefined, items, undefined, name);
  return api.agents.send(to, words, present({ ...options, replyTo }));
}

function compositionOf({ to, ids, items, draft, mentions }: ThreadSend, words: string, from: string) {
  return compositionFor({ words, draft, items, mention: to, mentions, from, quote: ids.quote });
}
