/** A draft of the composer as a message to the product AI. A failure goes back to the composer, which keeps the draft. */
import type { SentDraft } from '../../../composer/chat-composer/deliver-draft.ts';
import { askTargetsOf } from '../../../composer/draft/carried-item.ts';
import { chatComposition } from '../../../composer/sending/composition-for.ts';
import { quotedWords } from '../../../composer/sending/quoted-words.ts';
import type { NorivaChat } from '../../state/noriva-chat.ts';
import type { ChatCallbacks } from '../noriva-view-props.ts';

export interface DraftSender {
  send: NorivaChat['send'];
  inputId: string | null;
  /** The chat that it is written in, and the one that it goes to: absent where the message makes it. */
  chatId?: string;
  target?: string;
  /** Goes on in that chat, with what has been written since. */
  onTopic: (sessionId: string) => void;
  /** Only where a message about one to-do begins that to-do's own chat. */
  onStartTodo?: ChatCallbacks['onStartTodo'];
}

export async function sendDraft(text: string, draft: SentDraft, sender: DraftSender) {
  const { send, inputId, chatId, target, onStartTodo } = sender;
  const { words, items, quote, composed } = draft;
  const { message, replyTo } = quotedWords(text, quote, { to: target, here: chatId, items });

  const [todo, ...moreTodos] = items.flatMap(askTargetsOf).filter(({ kind }) => kind === 'todo');
  if (onStartTodo && target === undefined && todo && moreTodos.length === 0) {
    const started = await onStartTodo(todo);
    const rest = message.replaceAll(`@[todo:${todo.id}]`, '').trim();
    if (started) return rest ? send(started.sessionId, rest, { inputId }) : sender.onTopic(started.sessionId);
  }

  const composition = chatComposition({
    words,
    draft: composed?.text,
    items: composed?.items ?? items,
    quote,
    chat: target,
  });
  const quoted = replyTo && quote && !composition;
  return send(target, message, {
    inputId,
    composition,
    submitted: composed,
    replyTo: quoted ? { ...replyTo, author: quote.author, excerpt: quote.excerpt } : undefined,
  });
}
