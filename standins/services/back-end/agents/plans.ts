/** Plans that hand work to several agents, one step after another, and chains of agents that answer each other. */
import { randomUUID } from 'node:crypto';
import type { PlanRecord, PlanRecordStep } from '../../../../main/agents/messages/plan-record.ts';
import { recordOf, type StoredRecord, textOf } from '../../../../main/base/values/stored-values.ts';
import { turnMetadata } from '../../../../main/conversation/events/session-event.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { putRow, rowWith } from '../rows.ts';
import { startConversation } from './agent-conversations.ts';
import { startTurn, stopTurn, turnEvent } from './agent-turns.ts';

export type StoredPlan = PlanRecord & StoredRecord;

export interface Chain {
  /** The id that the chain's events name. */
  id: string;
  label: string;
  sessionIds: string[];
  /** It waits for the user after many automatic replies. */
  isPaused: boolean;
}

export const plansRoutes = {
  'POST /agents/desktop/plans/{planId}/approve': (call) => {
    const plan = planOf(call, call.path.planId);
    if (plan.status !== 'proposed') throw new Refusal(409, 'plan_closed');
    const { providers, options, remember } = recordOf(call.body);
    const steps = plan.steps.map((step) => ({
      ...step,
      provider: textOf(recordOf(providers)[step.id]) ?? step.provider,
      ...recordOf(recordOf(options)[step.id]),
      status: 'waiting',
    }));
    const approved = goOn(call, { ...plan, status: 'running', steps });
    return remember ? { ...approved, remembered: true } : approved;
  },
  'POST /agents/desktop/plans/{planId}/steps/{stepId}/run': (call) => {
    const plan = planOf(call, call.path.planId);
    if (plan.status !== 'running') throw new Refusal(409, 'plan_not_approved');
    const step = rowWith(plan.steps, call.path.stepId);
    if (['queued', 'running', 'completed'].includes(step.status)) throw new Refusal(409, 'step_not_runnable');
    return changeStep(
      call,
      plan,
      startStep(call, plan, { ...step, provider: call.body.provider ?? step.provider }),
    );
  },
  'POST /agents/desktop/plans/{planId}/stop': (call) => {
    const plan = planOf(call, call.path.planId);
    for (const { taskId } of plan.steps) {
      if (call.account.turns.some(({ id }) => id === taskId)) stopTurn(call, taskId ?? '', false);
    }
    return putPlan(call, { ...plan, status: 'stopped' });
  },

  'GET /agents/desktop/chains/active/{sessionId}': ({ account, path }) => {
    const active = account.chains.filter(({ sessionIds }) => sessionIds.includes(path.sessionId));
    return {
      causes: active.map(({ id }) => id),
      paused: active.filter(({ isPaused }) => isPaused).map(({ id }) => id),
      labels: Object.fromEntries(active.map(({ id, label }) => [id, label])),
      participants: Object.fromEntries(active.map(({ id, sessionIds }) => [id, sessionIds])),
    };
  },
  'POST /agents/desktop/chains/{cause}/continue': (call) => {
    const chain = rowWith(call.account.chains, call.path.cause, 'chain_not_found');
    const { text, messageId, sourceSessionId } = call.body;
    const gone = chain.sessionIds.filter((id) => !call.account.sessions.some((session) => session.id === id));
    for (const sessionId of chain.sessionIds) {
      if (gone.includes(sessionId) || sessionId === sourceSessionId) continue;
      startTurn(call, sessionId, { text, clientMessageId: `${messageId}:${sessionId}` });
    }
    putRow(call.account.chains, { ...chain, isPaused: false });
    return { failed: gone.map((to) => ({ to, code: 'unreachable' })) };
  },
  'POST /agents/desktop/chains/{cause}/stop': (call) => {
    const { id } = rowWith(call.account.chains, call.path.cause, 'chain_not_found');
    call.account.chains = call.account.chains.filter((chain) => chain.id !== id);
    return {};
  },
} satisfies Partial<Routes>;

/** Takes over how far the agents have come, and starts what waited for a step that is done. */
export function workOnPlans(call: Asked): void {
  for (const plan of call.account.plans) {
    if (plan.status === 'running') goOn(call, plan);
  }
}

function goOn(call: Asked, plan: StoredPlan): StoredPlan {
  const steps = plan.steps.map((step) => ({ ...step, status: turnStatus(call, step) ?? step.status }));
  const isDone = (id: string) => rowWith(steps, id).status === 'completed';
  const isReady = ({ status, after }: PlanRecordStep) => status === 'waiting' && (!after || isDone(after));
  const next = steps.map((step) => (isReady(step) ? startStep(call, plan, step) : step));
  if (JSON.stringify(next) === JSON.stringify(plan.steps)) return plan;
  const hasMovedOn = next.some((step, place) => step !== steps[place] && step.after);
  const continuedAt = hasMovedOn ? call.stamp() : plan.continuedAt;
  return putPlan(call, { ...plan, steps: next, continuedAt });
}

function turnStatus(call: Asked, { taskId }: PlanRecordStep): string | undefined {
  return taskId && textOf(turnMetadata(turnEvent(call, taskId).event)?.status);
}

function startStep(call: Asked, plan: StoredPlan, step: PlanRecordStep): PlanRecordStep {
  const title = step.title ?? plan.title ?? 'Plan';
  const deviceId = step.deviceId ?? call.account.computers.find(({ online }) => online)?.deviceId ?? '';
  const { id } = startConversation(call, {
    provider: step.provider,
    deviceId,
    title,
    parent: plan.sessionId,
  });
  const taskId = startTurn(call, id, { text: title, clientMessageId: randomUUID() });
  return { ...step, deviceId, conversationId: id, taskId, status: 'queued' };
}

function changeStep(call: Asked, plan: StoredPlan, step: PlanRecordStep): StoredPlan {
  return putPlan(call, { ...plan, steps: plan.steps.map((each) => (each.id === step.id ? step : each)) });
}

function planOf({ account }: Asked, id: string): StoredPlan {
  return rowWith(account.plans, id, 'plan_not_found');
}

function putPlan({ account, stamp }: Asked, plan: StoredPlan): StoredPlan {
  stamp();
  return putRow(account.plans, plan);
}
