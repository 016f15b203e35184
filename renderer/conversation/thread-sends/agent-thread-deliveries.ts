/** How a message that is written in an agent's thread reaches other threads. New ones become its children. */
import { present } from '../../../main/base/values/stored-values.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import { isConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import type { CarriedItem } from '../../composer/draft/carried-item.ts';
import type { MentionSetup } from '../../composer/recipients/mention-setup.ts';
import { quotedWords, startMessage } from '../../composer/sending/quoted-words.ts';
import type { AttemptIds } from '../../composer/sending/send-attempts.ts';
import type { ContextLayer } from '../../kit/status/context-layer.ts';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { startedSession } from '../../kit/threads/started-session.ts';
import { agentMessage, carriedOf } from './agent-message.ts';
import { filesOption } from './files-option.ts';
import { norivaMessage } from './noriva-message.ts';
import { sendToThread, unlessItWaits, waitsInChat } from './send-to-thread.ts';

interface Origin {
  api: BridgeObject;
  /** The thread, and its folder: a new agent works in the same. */
  parent: string;
  workspaceId?: string;
  layer: ContextLayer;
  /** Sessions and to-dos go as context, not as text. */
  carry: boolean;
}

/**
 * Required, so that leaving one of the three out is a type error here.
 */
type Deliveries = Required<Pick<MentionSetup, 'onStart' | 'onCreate' | 'onSendThread'>>;

/**
 * The three deliveries share one origin: `onStart` opens a thread with a first message, `onCreate`
 * opens one without, and `onSendThread` writes into one that exists, through `sendToThread`.
 */
export function agentThreadDeliveries({ api, parent, workspaceId, layer, carry }: Origin): Deliveries {
  // Points back to this thread and to the message written in it.
  const sourceOf = ({ messageId }: AttemptIds) => ({ sessionId: parent, messageId });

  // Starts a chat with its first message. Files settle which chat that is, so they are prepared
  // before an id is chosen.
  async function startTopic(
    words: string,
    ids: AttemptIds,
    items: readonly CarriedItem[],
    onDispatch?: () => void,
  ) {
    // No chat is given, so files get one reserved under the request id, and without files
    // `prepared.sessionId` stays undefined.
    const prepared = await ids.once(() => norivaMessage(api, words, items, undefined, ids.requestId));
    const { message } = quotedWords(prepared.message, ids.quote, {
      here: parent,
      items,
      mention: providerNameOf('noriva'),
    });
    // If files reserved chat "a", the message goes to "a" and no `chatId` is proposed. Without
    // files the first argument is undefined, and the id from `ids.thread()` is proposed instead.
    // `to` names the chat in both cases.
    const chatId = prepared.sessionId ? undefined : ids.thread();
    const to = prepared.sessionId ?? ids.thread();
    // Comes after the preparation, so a refused item or a failed upload leaves it uncalled.
    onDispatch?.();
    const sending = api.chat.send(
      prepared.sessionId,
      message,
      present({ accepted: true, parent, taskId: ids.requestId, source: sourceOf(ids), chatId }),
    );
    const sent = await unlessItWaits(sending, () => waitsInChat(api, { to, ids }));
    // A message that is kept for later has no `sessionId` in its answer, so the id it was sent
    // under stands in.
    return { sessionId: 'sessionId' in sent ? sent.sessionId : to };
  }

  return {
    async onStart({ provider }, words, ids, items, onDispatch) {
      if (provider === 'noriva') return startTopic(words, ids, items, onDispatch);
      if (provider === 'tovra') return false;
      // Throws on a file of a withdrawn message, before any summary is loaded.
      const files = filesOption(items);
      const text = await ids.shared(() => agentMessage(api, words, items, layer, carry));
      const first = startMessage(text, ids.quote, items, parent, providerNameOf(provider));
      const { requestId, messageId } = ids;
      // Must follow the same `carry` as the text above: otherwise a session would be both written
      // out and referenced, or neither.
      const carried = carry ? carriedOf(items) : {};
      onDispatch?.();
      const started = await api.agents.startThread(
        present({
          provider,
          workspaceId,
          parent,
          accepted: true,
          requestId,
          messageId,
          ...first,
          ...files,
          ...carried,
        }),
      );
      return { sessionId: startedSession(started) };
    },

    async onCreate({ provider }, ids) {
      if (provider === 'noriva') return api.chat.create(ids.requestId, parent, ids.thread());
      if (provider === 'tovra') return false;
      const thread = present({
        workspaceId,
        parent,
        requestId: ids.requestId,
        source: sourceOf(ids),
        id: ids.thread(),
      });
      const created = await api.agents.createConversation(provider, undefined, undefined, undefined, thread);
      return { sessionId: startedSession(created) };
    },

    async onSendThread(thread, words, ids, items, draft, mentions) {
      // Sessions stay out of this text whatever `carry` says, because `from` makes `sendToThread`
      // add a composition built from the same items. The other kinds of thread prepare their own
      // text from `words`.
      const agentWords = isConversationAgent(thread.provider)
        ? await ids.shared(() => agentMessage(api, words, items, layer, true))
        : undefined;
      return sendToThread(api, thread, ids, words, items, {
        from: parent,
        carry,
        draft,
        mentions,
        agentWords,
      });
    },
  };
}
