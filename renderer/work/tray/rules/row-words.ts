/** What a row of the tray or of the needs-you list says. */
import type { PlanRecord } from '../../../../main/agents/messages/plan-record.ts';
import { dotted } from '../../../../main/base/values/text.ts';
import type { AgentRequest } from '../../../../main/conversation/events/agent-request.ts';
import { type AgentConversationRow, badEnd } from '../../../../main/conversation/threads/conversation-row.ts';
import { decidableInRow } from '../../../conversation/requests/request-rules.ts';
import { pausedLine } from '../../../kit/formats/time.ts';
import { fullName } from '../../../kit/threads/agent-names.ts';
import { waitingFor } from '../../../kit/threads/waiting-for.ts';
import { t } from '../../../kit/translator.ts';
import type { StateLine } from '../../plans/rules/progress-words.ts';
import { isStuck, rowState, stepWith } from '../../plans/rules/step-state.ts';
import { detailOf, startLabel, stateText, stepWord, withElapsed } from '../../plans/rules/step-words.ts';
import type { PendingStepRow } from './tray-entries.ts';

export interface Ask {
  request: AgentRequest;
  /** Only where the row itself may answer: it shows all of the command, and the card would warn of nothing. */
  command?: string;
}

const LIST_ITEM = /^[ \t]*(?:\d+[.)]|[-*])[ \t]+\S/;

export function askOf({ provider, request }: AgentConversationRow): Ask | undefined {
  if (provider === 'tovra' || !request) return undefined;
  return { request, command: decidableInRow(request) ? request.payload : undefined };
}

/** The needs-you `list` has room to say what is asked. */
export function askStatus({ request }: Ask, list: boolean): string {
  const { kind, title, payload = '', questions } = request;
  if (kind === 'plan') {
    const count = payload.split('\n').filter((line) => LIST_ITEM.test(line)).length;
    return dotted(t('work.ask.plan'), count > 0 && t('work.ask.steps', { count }));
  }
  if (kind === 'question') return dotted(t('work.ask.question'), list && questions?.[0]?.question);
  return dotted(t('work.activity.needs-you'), list && title);
}

export function rowFailed(row: AgentConversationRow): boolean {
  return badEnd(row) !== undefined;
}

export function needsText(row: AgentConversationRow): string {
  return t(`work.${badEnd(row) ?? 'activity.needs-you'}`);
}

export function workingText({ provider, startedAt }: AgentConversationRow, now: number): string {
  return withElapsed(t(provider === 'tovra' ? 'work.tray.tovra-replying' : 'work.working'), startedAt, now);
}

export function waitingText({ paused }: AgentConversationRow, computer: string | undefined): string {
  return paused ? pausedLine(paused.resetsAt).text : waitingFor(computer);
}

/** A turn that was stopped, or failed for good, needs nobody and so stands among the finished: but it isn't done. */
export function doneLine({ outcome, unread }: AgentConversationRow): StateLine {
  if (outcome) return { icon: outcome === 'stopped' ? 'stopSolid' : 'warning', words: t(`work.${outcome}`) };
  return { icon: 'check', words: t(unread ? 'work.tray.done-read' : 'work.finished') };
}

export function reviewLabel(request: AgentRequest | undefined): string {
  return t(request?.kind === 'question' ? 'work.tray.answer' : 'work.tray.review');
}

export function trayName({ provider, title }: AgentConversationRow, proposalsOn: boolean): string {
  return proposalsOn ? fullName(provider, title) : title;
}

/** How a step that hasn't started stands, and what its start button says if it has one. */
export function pendingWords(
  { stepId, state, after }: PendingStepRow,
  plan: PlanRecord | undefined,
  now: number,
): { status: string; start?: string } {
  const standing = plan && rowState(stepWith(plan, stepId), undefined, plan, now);
  if (standing?.kind !== 'waiting')
    return {
      status: stateText(state, after),
      start: state === 'not_started' ? t('proposals.draft.retry') : undefined,
    };
  return {
    status: detailOf(standing) ?? stepWord(standing, now, after ?? 0),
    start: isStuck(standing) ? startLabel(standing) : undefined,
  };
}
