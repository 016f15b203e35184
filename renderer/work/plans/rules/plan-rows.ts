/** A plan's card, its record and its steps' conversations, read into one row for each step. */
import type { PlanRecord, PlanRecordStep } from '../../../../main/agents/messages/plan-record.ts';
import { entryOf } from '../../../../main/base/values/stored-values.ts';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import type { AgentPlan, PlanStep } from '../../../../main/library/transcript/agent-plan.ts';
import { planStepCardId } from '../../../conversation/card-anchors.ts';
import { t } from '../../../kit/translator.ts';
import { type ShownStep, withAgent } from './step-agents.ts';
import type { StepChoices } from './step-choices.ts';
import { isRetryable, isStuck, positionOf, type StepRowState, stepRowState, stepWith } from './step-state.ts';

export interface PlanRow {
  /** As the product AI proposed it. */
  proposed: PlanStep;
  step: ShownStep;
  state: StepRowState;
  anchor: string;
  position: number;
  /** The position of the step that it waits for, or 0. */
  after: number;
  record?: PlanRecordStep;
  live?: AgentConversationRow;
}

export type Circle = 'done' | 'fail' | 'need' | 'work' | 'wait';

export function isSent(plan: PlanRecord | undefined): boolean {
  return plan !== undefined && plan.status !== 'proposed';
}

export function draftRows(card: AgentPlan, picks: StepChoices['picks']): PlanRow[] {
  return card.steps.map((proposed, index) => ({
    proposed,
    step: withAgent(proposed, entryOf(picks, proposed.id)),
    state: { kind: 'not_started' },
    anchor: planStepCardId(card.planId, proposed.id),
    position: index + 1,
    after: positionOf(card.steps, proposed.after),
  }));
}

export function sentRows(
  card: AgentPlan,
  plan: PlanRecord,
  conversations: readonly AgentConversationRow[],
  starting: ReadonlySet<string>,
  clock: number,
): PlanRow[] {
  return draftRows(card, {}).map((row) => {
    const record = stepWith(plan, row.proposed.id);
    const live = liveRowOf(record, conversations);
    const state = stepRowState(record, live, plan, starting.has(row.proposed.id), clock);
    return { ...row, record, live, state, step: withAgent(row.proposed, record?.provider) };
  });
}

export function liveRowOf(
  record: PlanRecordStep | undefined,
  conversations: readonly AgentConversationRow[],
): AgentConversationRow | undefined {
  const id = record?.conversationId;
  return id ? conversations.find(({ sessionId }) => sessionId === id) : undefined;
}

/** The back end refuses a step that never started while the one before it isn't complete. */
export function canStart({ state, record }: PlanRow, plan: PlanRecord): boolean {
  const earlier = stepWith(plan, record?.after);
  const isBehind = earlier !== undefined && earlier.status !== 'completed';
  return isStuck(state) || (isRetryable(state) && !(state.kind === 'not_started' && isBehind));
}

export function circleOf({ kind }: StepRowState): Circle {
  if (kind === 'done') return 'done';
  if (kind === 'failed') return 'fail';
  if (kind === 'needs') return 'need';
  return kind === 'working' || kind === 'stopping' || kind === 'starting' ? 'work' : 'wait';
}

export function isOrdered({ steps }: AgentPlan): boolean {
  return steps.some(({ after }) => after);
}

export function doneCount(rows: readonly PlanRow[]): number {
  return rows.filter(({ state }) => state.kind === 'done').length;
}

export function draftCountWords(card: AgentPlan): string {
  return t(isOrdered(card) ? 'proposals.plan.steps' : 'proposals.plan.at-once', { count: card.steps.length });
}

export function sentCountWords(card: AgentPlan, rows: readonly PlanRow[]): string {
  const counts = { count: rows.length, done: doneCount(rows) };
  return t(isOrdered(card) ? 'proposals.plan.done-of' : 'proposals.plan.at-once-done', counts);
}
