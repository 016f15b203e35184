/**
 * Conversations with Tovra, the agent that lives in an application of its own on the user's phone.
 * Its turns run through the product AI's queue and are stored as plain events, without task records.
 */
import type { Translate } from '../../../catalogs/translator.ts';
import { filledText, present, recordOf } from '../../base/values/stored-values.ts';
import { compareTexts } from '../../base/values/text.ts';
import type { OpenTurn } from '../events/open-turns.ts';
import { eventText, isUserAuthor, type SessionEvent } from '../events/session-event.ts';
import { type SessionRecord, sessionTitle } from '../events/session-record.ts';
import { isFresh } from '../events/turn-news.ts';
import { type AgentConversationRow, sessionFields } from './conversation-row.ts';

interface TovraEvent {
  id: string;
  /** The queue task that the event belongs to. */
  taskId?: string;
  /** ISO time; empty when unknown. */
  createdAt: string;
}

export type TovraMessage = TovraEvent &
  ({ kind: 'user' | 'tovra'; text: string } | { kind: 'failed'; code?: string; message?: string });

export interface TovraConversation {
  provider: 'tovra';
  sessionId: string;
  title: string;
  messages: TovraMessage[];
}

export function tovraConversation(
  session: SessionRecord,
  events: readonly SessionEvent[],
): TovraConversation {
  return {
    provider: 'tovra',
    sessionId: session.id,
    title: sessionTitle(session),
    messages: tovraMessages(events),
  };
}

export function tovraMessages(events: readonly SessionEvent[]): TovraMessage[] {
  return events.flatMap((event) => {
    if (event.partial) return [];
    const own = { id: event.id, taskId: turnOf(event), createdAt: event.timestamp };
    const code = namedErrorCode(event.errorCode);
    const message = filledText(event.errorMessage);
    if (code || message) return present<TovraMessage>({ kind: 'failed', code, message, ...own });
    const text = eventText(event.content);
    const kind = isUserAuthor(event.author) ? 'user' : 'tovra';
    return text ? present<TovraMessage>({ kind, text, ...own }) : [];
  });
}

function turnOf({ customMetadata, invocationId }: SessionEvent): string | undefined {
  return filledText(customMetadata?.queueTaskId) ?? filledText(invocationId);
}

/** A code that may be shown and reported; anything longer or stranger is no code. */
export function namedErrorCode(value: unknown): string | undefined {
  return typeof value === 'string' && /^[\w.-]{1,64}$/.test(value) ? value : undefined;
}

export type EndedTovraTurn = { status: 'completed'; text: string } | { status: 'failed' };

/** The turns that a pull brought to their end, each with everything that Tovra said in it. */
export function tovraEndedTurns(
  held: readonly SessionEvent[],
  incoming: readonly SessionEvent[],
  now = Date.now(),
): EndedTovraTurn[] {
  const heldIds = new Set(held.map(({ id }) => id));
  const ended = new Map<string, EndedTovraTurn['status']>();
  for (const message of tovraMessages(incoming)) {
    if (message.kind === 'user' || heldIds.has(message.id) || !isFresh(message.createdAt, now)) continue;
    const turn = turnKey(message);
    if (message.kind === 'failed') ended.set(turn, 'failed');
    else if (!ended.has(turn)) ended.set(turn, 'completed');
  }
  if (ended.size === 0) return [];
  const said = saidByTurn(held, incoming);
  return [...ended].map(([turn, status]) =>
    status === 'failed' ? { status } : { status, text: (said.get(turn) ?? []).join('\n\n') },
  );
}

function turnKey({ taskId, id }: TovraMessage): string {
  return taskId ?? id;
}

function saidByTurn(held: readonly SessionEvent[], incoming: readonly SessionEvent[]): Map<string, string[]> {
  const incomingIds = new Set(incoming.map(({ id }) => id));
  const messages = tovraMessages([...held.filter(({ id }) => !incomingIds.has(id)), ...incoming]);
  const said = new Map<string, string[]>();
  for (const message of messages.sort((one, other) => compareTexts(one.createdAt, other.createdAt))) {
    if (message.kind !== 'tovra') continue;
    const texts = said.get(turnKey(message)) ?? [];
    texts.push(message.text);
    said.set(turnKey(message), texts);
  }
  return said;
}

/** A conversation's row. It shows work only while a turn is open here, since no event marks the beginning of one. */
export function summarizeTovra(session: SessionRecord, openTurn: OpenTurn | undefined): AgentConversationRow {
  return present<AgentConversationRow>({
    ...sessionFields(session),
    provider: 'tovra',
    running: openTurn !== undefined,
    startedAt: openTurn?.startedAt,
    needsYou: 0,
    stopUnconfirmed: false,
    todoId: tovraTodo(session),
  });
}

export function isTovraConversation({ state }: SessionRecord): boolean {
  return recordOf(state?.agent).provider === 'tovra';
}

/** Whether an agent on a computer holds the conversation. */
export function isDesktopConversation({ provider }: Pick<AgentConversationRow, 'provider'>): boolean {
  return provider !== 'tovra';
}

export function tovraTodo({ state }: SessionRecord): string | undefined {
  return filledText(recordOf(state?.agent).todoId);
}

export const TOVRA_ERRORS = [
  'tovra_unavailable',
  'tovra_link_failed',
  'tovra_chat_rejected',
  'tovra_link_lost',
  'tovra_no_reply',
  'tovra_still_working',
  'tovra_outcome_unknown',
] as const;

const MAX_MESSAGE = 200;

/** What to say of a failure: without a text of ours, the back end's own words when they are short enough to show. */
export function tovraErrorText(t: Translate, code?: string, message = ''): string {
  const known = TOVRA_ERRORS.find((each) => each === code);
  if (known) {
    const where = t('tovra.connect-where', { connect: t('tovra.connect') });
    return t(`tovra.errors.${known}`, { where });
  }
  const words = message.trim();
  return words && words.length <= MAX_MESSAGE ? words : t('tovra.errors.fallback');
}
