/** Which chat works on a to-do that was handed over, and how that work stands. */
import { present } from '../../../main/base/values/stored-values.ts';
import { dotted } from '../../../main/base/values/text.ts';
import { providerName } from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { waitsOnUser } from '../../../main/shell/attention/asking.ts';
import { pausedLine } from '../../kit/formats/time.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { waitingFor } from '../../kit/threads/waiting-for.ts';
import { t } from '../../kit/translator.ts';

/**
 * A flag is either true or left out, so its key alone tells that it holds.
 */
export interface StatusFlags {
  needsYou?: true;
  working?: true;
  unverified?: true;
  failed?: true;
  finished?: true;
  /** Finished, with a reply that the user hasn't read. */
  unseen?: true;
}

export interface TodoChat extends StatusFlags {
  sessionId?: string;
  provider: MarkedProvider;
  status?: string;
}

/**
 * Gives undefined for an id that belongs to no chat it knows.
 */
type NorivaChatOf = (sessionId: string) => { unread?: boolean } | undefined;

/**
 * The best source comes first: a listed conversation tells its own standing, then the to-do's
 * agent stands in for it, and what is left falls to norivaChat. Undefined means that the to-do has
 * no chat to show.
 */
export function todoChatOf(
  todo: LibraryTodo,
  conversations: readonly AgentConversationRow[],
  norivaChatOf: NorivaChatOf,
  computerOf?: (row: AgentConversationRow) => string | undefined,
): TodoChat | undefined {
  const { executionSessionId: sessionId, chatAgent } = todo;
  const row = sessionId ? conversations.find((each) => each.sessionId === sessionId) : undefined;
  if (row)
    return {
      sessionId,
      provider: row.provider,
      ...standing(rowStatus(todo, row, computerOf?.(row)), row.unread),
    };
  // The session is known but not among the conversations, so the agent is named without a status:
  // the label is then just 'Codex', with no flags.
  if (chatAgent && sessionId) return { sessionId, provider: chatAgent };
  if (chatAgent && isQueued(todo)) return { provider: chatAgent, ...standing(t('work.working')) };
  return norivaChat(todo, norivaChatOf);
}

export function todoChatLabel({ provider, status }: TodoChat): string {
  return dotted(providerNameOf(provider), status);
}

/**
 * The order of the checks is the rule: a row that is both offline and running reads as waiting for
 * its computer, and one that runs with needsYou at 1 reads as needing the user.
 */
export function handOffStatus(row: AgentConversationRow, computer?: string): string {
  if (row.offline) return waitingFor(computer);
  if (row.paused) return pausedLine(row.paused.resetsAt).text;
  // An agent that waits for an answer works on nothing.
  if (row.needsYou > 0) return t('todos.needs-you');
  if (row.running) return t('work.working');
  // The outcome becomes part of the translation key, so each outcome needs its own text under
  // 'work.'; a row without one counts as finished.
  return t(`work.${row.outcome ?? 'finished'}`);
}

/** Read from the words, so that the two can't disagree. */
export function statusFlags(status: string, unread = false): StatusFlags {
  // Undefined stands in for false so that present can leave the flag out; unseen reuses it, so an
  // unread chat that failed isn't marked unseen.
  const finished = status === t('work.finished') || undefined;
  return present<StatusFlags>({
    needsYou: status === t('todos.needs-you') || undefined,
    working: status === t('work.working') || undefined,
    unverified: status === t('work.unknown') || undefined,
    failed: status === t('work.failed') || undefined,
    finished,
    unseen: unread ? finished : undefined,
  });
}

/** The agent's turn may be over while the to-do isn't. */
function rowStatus(todo: LibraryTodo, row: AgentConversationRow, computer: string | undefined): string {
  const status = handOffStatus(row, computer);
  // Only a finished turn gives way to the to-do: a failed one stays 'Failed' even while the to-do
  // is waiting.
  if (status !== t('work.finished')) return status;
  if (waitsOnUser(todo)) return t('todos.needs-you');
  return isUnderWay(todo) ? t('work.working') : status;
}

function norivaChat(todo: LibraryTodo, norivaChatOf: NorivaChatOf): TodoChat | undefined {
  const { executionSessionId: sessionId, state, waitReason, handedTo, lastOutcome } = todo;
  const chip = present<TodoChat>({ sessionId, provider: 'noriva' });
  const name = handedTo && providerName(handedTo);
  // These checks go from narrow to wide. isUnderWay accepts every waiting to-do, so waits on the
  // user or on the computer must be caught before it, or they would read as working.
  if (waitsOnUser(todo))
    return {
      ...chip,
      needsYou: true,
      status: name ? t('work.agent-needs-you', { name }) : t('todos.needs-you'),
    };
  if (state === 'waiting' && waitReason === 'computer') return { ...chip, status: waitingFor() };
  if (isUnderWay(todo) || isQueued(todo)) {
    // The agent is named only while the state is 'working'; handed to Codex but waiting on a
    // quota, the to-do reads plainly 'Working'.
    const status = name && state === 'working' ? t('work.agent-working', { name }) : t('work.working');
    return { ...chip, working: true, status };
  }
  const chat = sessionId ? norivaChatOf(sessionId) : undefined;
  const isUnverified = lastOutcome === 'unknown';
  // The chat's unread mark counts only with the finished status, so an unverified end is never
  // unseen.
  if (chat) return { ...chip, ...standing(t(isUnverified ? 'work.unknown' : 'work.finished'), chat.unread) };
  // No chat was found, so the result carries no session id, even if the to-do has one. A to-do
  // that is done shows nothing here.
  return isUnverified && state !== 'done'
    ? { provider: 'noriva', ...standing(t('work.unknown')) }
    : undefined;
}

function standing(status: string, unread?: boolean) {
  return { status, ...statusFlags(status, unread) };
}

function isUnderWay({ state }: LibraryTodo): boolean {
  return state === 'working' || state === 'waiting';
}

/**
 * The queued mark may still be set on a to-do that is done, and is then ignored.
 */
function isQueued({ executionQueued, state }: LibraryTodo): boolean {
  return executionQueued && state !== 'done';
}
