/**
 * Where a step of a plan stands. The back end's record lags behind the step's conversation, so the conversation has the
 * first word; and the record doesn't say why a step waits, which is worked out here.
 */
import type { PlanRecord, PlanRecordStep } from '../../../../main/agents/messages/plan-record.ts';
import { instantOf } from '../../../../main/base/values/instants.ts';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';

/** `checking`: the product AI looks at the earlier step's result. `stalled`: it has done so for too long. */
export type StepWait = 'starts-after' | 'paused' | 'held' | 'checking' | 'stalled';

export type StepRowState =
  | { kind: 'working'; since?: string }
  | { kind: 'waiting'; wait: StepWait; after?: string; reason?: string }
  | { kind: 'stopping' | 'needs' | 'offline' | 'queued' | 'starting' }
  | { kind: 'done' | 'failed' | 'stopped' | 'not_started' };

/** For where there is room for one word. */
export type PlainState = 'waits' | 'working' | 'needs' | 'done' | 'failed' | 'stopped' | 'not_started';

export type LiveRow = Pick<
  AgentConversationRow,
  'stopping' | 'needsYou' | 'outcome' | 'offline' | 'running' | 'startedAt'
>;

export const CHECKING_MS = 90_000;
/** After so many steps that followed each other by themselves, the back end pauses a plan. */
export const HAND_OVERS = 3;

const WORKING: ReadonlySet<string> = new Set(['queued', 'offline', 'running', 'stopping']);
const RETRYABLE: ReadonlySet<StepRowState['kind']> = new Set(['failed', 'stopped', 'not_started'] as const);

export function rowState(
  step: PlanRecordStep | undefined,
  live: LiveRow | undefined,
  plan: PlanRecord,
  now: number,
): StepRowState {
  if (live?.stopping) return { kind: 'stopping' };
  // A turn that has failed needs the user as well. What became of the step, and what can be done, says its record.
  if (live?.needsYou && !live.outcome) return { kind: 'needs' };
  if (live?.offline) return { kind: 'offline' };
  if (live?.running) return { kind: 'working', since: live.startedAt };
  switch (step?.status) {
    case 'running':
      return { kind: 'working' };
    case 'waiting':
      return { kind: 'waiting', wait: waitState(plan, step, now), after: step.after, reason: step.held };
    case 'completed':
      return { kind: 'done' };
    case 'stopping':
    case 'queued':
    case 'offline':
    case 'failed':
    case 'stopped':
      return { kind: step.status };
    default:
      return { kind: 'not_started' };
  }
}

/** `starting`: the user has asked for it, and the answer is still out. */
export function stepRowState(
  step: PlanRecordStep | undefined,
  live: LiveRow | undefined,
  plan: PlanRecord,
  starting: boolean,
  clock: number,
): StepRowState {
  const state = rowState(step, live, plan, clock);
  return starting && state.kind === 'waiting' ? { kind: 'starting' } : state;
}

export function waitState(plan: PlanRecord, step: PlanRecordStep, now: number): StepWait {
  if (stepWith(plan, step.after)?.status !== 'completed') return 'starts-after';
  if (plan.paused === 'limit') return 'paused';
  if (step.held) return 'held';
  const continued = instantOf(plan.continuedAt);
  return continued !== undefined && now - continued < CHECKING_MS ? 'checking' : 'stalled';
}

/** How long a step may still be checked; nothing where none is. */
export function checkingEndsIn(plan: PlanRecord, now: number): number | undefined {
  const continued = instantOf(plan.continuedAt);
  const checks = plan.steps.some(
    (step) => step.status === 'waiting' && waitState(plan, step, now) === 'checking',
  );
  return checks && continued !== undefined ? continued + CHECKING_MS - now : undefined;
}

export function stepState({ status }: Pick<PlanRecordStep, 'status'>, needsYou = false): PlainState {
  if (WORKING.has(status)) return needsYou ? 'needs' : 'working';
  if (status === 'completed') return 'done';
  return status === 'failed' || status === 'stopped' || status === 'not_started' ? status : 'waits';
}

/** Whether a step will go on without the user doing anything about the plan. */
export function isRunning(state: StepRowState): boolean {
  if (state.kind === 'waiting') return state.wait === 'starts-after';
  return state.kind !== 'done' && !isRetryable(state);
}

export function isChecking(state: StepRowState): boolean {
  return state.kind === 'waiting' && state.wait === 'checking';
}

/** Whether only the user can start a step. */
export function isStuck(state: StepRowState): boolean {
  return state.kind === 'waiting' && !isRunning(state) && !isChecking(state);
}

export function isRetryable({ kind }: StepRowState): boolean {
  return RETRYABLE.has(kind);
}

export function neverStarted({ steps }: PlanRecord): boolean {
  return steps.every(({ taskId, conversationId }) => !taskId && !conversationId);
}

export function stepWith(plan: PlanRecord | undefined, id: string | undefined): PlanRecordStep | undefined {
  return plan?.steps.find((step) => step.id === id);
}

/** Counted from 1, and 0 for a step that isn't there. */
export function positionOf(steps: readonly { id: string }[], id: string | undefined): number {
  return steps.findIndex((step) => step.id === id) + 1;
}
