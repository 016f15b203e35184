/** Messages to an agent that this computer keeps: how they stand beside what the stored log shows. */
import { present } from '../../base/values/stored-values.ts';
import type { SessionEvent } from '../events/session-event.ts';
import type { NoticeItem } from '../events/turn-item.ts';
import type { CompositionPart, MessageComposition } from '../message/composition.ts';
import { steeredMessageOf, steeredWords } from '../message/steered-message.ts';
import type { ConversationMessage } from './conversation-message.ts';
import { scan } from './event-scan.ts';
import {
  type AgentSend,
  messageIdOf,
  sendKey,
  steerItemId,
  type ThreadStart,
  type ThreadStartBody,
} from './kept-writes.ts';

/** The keys of the writes that the log made redundant: their task has a turn, or a turn took them in. */
export function settledSends(events: readonly SessionEvent[], sends: readonly AgentSend[]): string[] {
  const { tasks, echoed, carried } = scan(events);
  return sends
    .filter((send) => {
      const messageId = messageIdOf(send);
      const task = tasks.get(echoed.get(messageId) ?? '');
      return task?.agent !== undefined || (send.body.interject && carried.has(steerItemId(messageId)));
    })
    .map(({ key }) => key);
}

/** Shows a kept interjection inside the running turn, where there is one. */
export function addSteer(messages: ConversationMessage[], send: AgentSend): boolean {
  const at = messages.findLastIndex(
    (message) => message.kind === 'agent' && message.turn.status === 'running',
  );
  const message = messages[at];
  if (message?.kind !== 'agent') return false;
  const { turn } = message;
  const steer = steerItem(send);
  if (!turn.items.some(({ id }) => id === steer.id)) {
    messages[at] = { ...message, turn: { ...turn, items: [...turn.items, steer] } };
  }
  return true;
}

/** The item that the turn's own log will hold once the agent has the words. */
function steerItem(send: AgentSend): NoticeItem {
  const messageId = messageIdOf(send);
  const { text, composition, attachments, todo, sources } = send.body;
  const message = steeredMessageOf({ messageId, at: send.at, attachments, composition, todo, sources });
  return {
    id: steerItemId(messageId),
    type: 'notice',
    status: 'pending',
    notice: present({ code: 'steered', text: steeredWords(text, composition), message }),
  };
}

/** A kept thread start stands for the first message of the conversation it makes, until that is kept itself. */
export function startingSends(starts: readonly ThreadStart[], sends: readonly AgentSend[]): AgentSend[] {
  const kept = new Set(sends.map((send) => sendKey(messageIdOf(send), send.body.sessionId)));
  return starts.flatMap(({ at, body }) => {
    const { messageId, words, parent, todo, thread, sources } = body;
    const sessionId = body.created ?? body.id;
    if (!sessionId || body.deleting || !saysSomething(body)) return [];
    const key = sendKey(messageId, sessionId);
    if (kept.has(key)) return [];
    const send: AgentSend = {
      kind: 'agent',
      key,
      at,
      body: present<AgentSend['body']>({
        sessionId,
        clientMessageId: messageId,
        text: words,
        sourceSessionId: parent,
        todo,
        thread,
        sources: sources?.length ? sources : undefined,
        composition: startComposition(body, sessionId),
      }),
    };
    return send;
  });
}

function saysSomething({ words, todo, todos = [], sources = [] }: ThreadStartBody): boolean {
  return words !== '' || todo !== undefined || todos.length > 0 || sources.length > 0;
}

/** Needed only where the first message carries to-dos, which nothing but a composition can. */
export function startComposition(
  { words, parent, todos = [], sources = [], replyTo }: ThreadStartBody,
  sessionId: string,
): MessageComposition | undefined {
  if (todos.length === 0) return undefined;
  const parts: CompositionPart[] = [
    ...(parent ? [{ kind: 'mention', sessionId } as const] : []),
    ...(words ? [{ kind: 'text', text: words } as const] : []),
    ...todos.map(({ id }) => ({ kind: 'context', type: 'todo', id }) as const),
    ...sources.map(({ kind, id }) => ({ kind: 'context', type: kind, id }) as const),
  ];
  return { v: 1, parts, quotes: parent && replyTo ? [{ sessionId: parent, messageId: replyTo }] : [] };
}
