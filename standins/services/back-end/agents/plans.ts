/** Plans that hand work to several agents, one step after another, and chains of agents that answer each other. */
import { randomUUID } from 'node:crypto';
import type { PlanRecord, PlanRecordStep } from '../../../../main/agents/messages/plan-record.ts';
import { listOf, recordOf, type StoredRecord, textOf } from '../../../../main/base/values/stored-values.ts';
import { turnMetadata } from '../../../../main/conversation/events/session-event.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { putRow, rowWith } from '../rows.ts';
import { startConversation } from './agent-conversations.ts';
import { startTurn, stopTurn, turnEvent } from './agent-turns.ts';

export type StoredPlan = PlanRecord &
  StoredRecord & {
    /** The folder that its steps work in, where it isn't their computer's usual one. */
    workspaceId?: string;
    /** The limits of each step's brief, by step id. Its agent is told those that the user didn't leave out. */
    limits?: Record<string, { id: string; text: string }[]>;
  };

export interface Chain {
  /** The id that the chain's events name. */
  id: string;
  label: string;
  /**
   * Sessions that take part. They can be gone from the account by now, which the continue route
   * reports.
   */
  sessionIds: string[];
  /** It waits for the user after many automatic replies. */
  isPaused: boolean;
}

export const plansRoutes = {
  'POST /agents/desktop/plans/{planId}/approve': (call) => {
    const plan = planOf(call, call.path.planId);
    if (plan.status !== 'proposed') throw new Refusal(409, 'plan_closed');
    const { exclude, providers, options, remember } = recordOf(call.body);
    // The order matters: a step's options may overrule the provider, but the status comes last, so
    // every step begins as waiting whatever the options say.
    const steps = plan.steps.map((step) => ({
      ...step,
      provider: textOf(recordOf(providers)[step.id]) ?? step.provider,
      ...recordOf(recordOf(options)[step.id]),
      status: 'waiting',
    }));
    // Takes out the limits that the user excluded. If a step has the limits a and b and exclude
    // names a, its agent is told b alone.
    const kept = Object.entries(plan.limits ?? {}).map(([stepId, lines]) => [
      stepId,
      lines.filter(({ id }) => !listOf(recordOf(exclude)[stepId]).includes(id)),
    ]);
    // goOn starts the steps that wait for nothing and stores the plan in the same go, so the
    // answer already shows them as queued.
    const approved = goOn(call, { ...plan, status: 'running', steps, limits: Object.fromEntries(kept) });
    // The mark is on the answer alone and isn't stored with the plan.
    return remember ? { ...approved, remembered: true } : approved;
  },
  'POST /agents/desktop/plans/{planId}/steps/{stepId}/run': (call) => {
    const known = planOf(call, call.path.planId);
    // One that was stopped on its way goes on with this step.
    const hasBegun = known.steps.some(({ taskId }) => taskId);
    // A plan that was stopped before any step had a task counts as turned down and stays closed.
    if (known.status === 'stopped' && !hasBegun) throw new Refusal(409, 'plan_closed');
    if (known.status === 'proposed') throw new Refusal(409, 'plan_not_approved');
    // A changed copy. It is stored by changeStep at the end, so a refusal further down leaves the
    // plan stopped.
    const plan = { ...known, status: 'running' };
    const step = rowWith(plan.steps, call.path.stepId);
    // Other statuses may be run, 'not_started' among them. A held step can be started here too,
    // although goOn passes it over.
    if (['queued', 'running', 'completed'].includes(step.status)) throw new Refusal(409, 'step_not_runnable');
    if (step.after && rowWith(plan.steps, step.after).status !== 'completed')
      throw new Refusal(409, 'step_waiting');
    const provider = call.body.provider ?? step.provider;
    const { conversationId } = step;
    // A conversation belongs to one provider, so a first run or a change of provider needs a new
    // one. Otherwise the agent goes on in the same conversation and still knows what it did.
    if (!conversationId || provider !== step.provider)
      return changeStep(call, plan, startStep(call, plan, { ...step, provider }));
    const taskId = startTurn(call, conversationId, { text: 'Try it again', clientMessageId: randomUUID() });
    // The new task id replaces the old one, and from here on the step's status follows the new
    // turn.
    return changeStep(call, plan, { ...step, taskId, status: 'queued' });
  },
  'POST /agents/desktop/plans/{planId}/stop': (call) => {
    const plan = planOf(call, call.path.planId);
    for (const { taskId } of plan.steps) {
      // Steps that never began have no turn and are passed over.
      if (call.account.turns.some(({ id }) => id === taskId)) stopTurn(call, taskId ?? '', false);
    }
    // Read after the turns were stopped, so begun steps show how they ended. The others lose
    // 'waiting', the one status that goOn starts a step from.
    const steps = plan.steps.map((step) =>
      step.taskId ? asFarAsItIs(call, step) : { ...step, status: 'not_started' },
    );
    return putPlan(call, { ...plan, status: 'stopped', steps });
  },

  'GET /agents/desktop/chains/active/{sessionId}': ({ account, path }) => {
    const active = account.chains.filter(({ sessionIds }) => sessionIds.includes(path.sessionId));
    // A session without an agent's provider, or one that is gone, counts as the product AI's own.
    const providerOf = (sessionId: string) =>
      textOf(recordOf(account.sessions.find(({ id }) => id === sessionId)?.state.agent).provider) ?? 'noriva';
    return {
      causes: active.map(({ id }) => id),
      paused: active.filter(({ isPaused }) => isPaused).map(({ id }) => id),
      labels: Object.fromEntries(active.map(({ id, label }) => [id, label])),
      participants: Object.fromEntries(active.map(({ id, sessionIds }) => [id, sessionIds.map(providerOf)])),
    };
  },
  'POST /agents/desktop/chains/{cause}/continue': (call) => {
    const chain = rowWith(call.account.chains, call.path.cause, 'chain_not_found');
    const { text, messageId, sourceSessionId } = call.body;
    const gone = chain.sessionIds.filter((id) => !call.account.sessions.some((session) => session.id === id));
    for (const sessionId of chain.sessionIds) {
      // Sessions that are gone are reported as unreachable below, without keeping the others from
      // their message.
      if (gone.includes(sessionId) || sessionId === sourceSessionId) continue;
      // The id differs by session but is the same on a retry: message m1 becomes m1:a for session
      // a. A repeated request therefore doesn't send anyone a second message.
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
  // First every step catches up with its turn, then the ready ones start. In this order a step
  // that has just completed lets its follower start in the same call.
  const steps = plan.steps.map((step) => asFarAsItIs(call, step));
  // Looks at the statuses brought up to date above, not at those in the stored plan.
  const isDone = (id: string) => rowWith(steps, id).status === 'completed';
  const isReady = ({ status, after, held }: PlanRecordStep) =>
    status === 'waiting' && !held && (!after || isDone(after));
  const next = steps.map((step) => (isReady(step) ? startStep(call, plan, step) : step));
  // Nothing is written when nothing has changed, so that merely asking doesn't touch the account.
  // JSON leaves out undefined fields, so a summary that is set to undefined doesn't count as a
  // change.
  if (JSON.stringify(next) === JSON.stringify(plan.steps)) return plan;
  // A step that wasn't started is still the same object in both lists, so a different one was
  // started just now. Steps that follow no other don't count: s1 of a new plan leaves continuedAt
  // alone, s2 after it sets it.
  const hasMovedOn = next.some((step, place) => step !== steps[place] && step.after);
  const continuedAt = hasMovedOn ? call.stamp() : plan.continuedAt;
  return putPlan(call, { ...plan, steps: next, continuedAt });
}

function asFarAsItIs(call: Asked, step: PlanRecordStep): PlanRecordStep {
  if (!step.taskId) return step;
  const { status, error } = recordOf(turnMetadata(turnEvent(call, step.taskId).event));
  // The summary is the turn's error, if it has one. A step that is run again without an error thus
  // loses the old message.
  return { ...step, status: textOf(status) ?? step.status, summary: textOf(recordOf(error).message) };
}

function startStep(call: Asked, plan: StoredPlan, step: PlanRecordStep): PlanRecordStep {
  const title = step.title ?? plan.title ?? 'Plan';
  // The step's own computer, else the first that is online, else none. The choice is stored with
  // the step, so a new conversation for it later stays on that computer.
  const deviceId = step.deviceId ?? call.account.computers.find(({ online }) => online)?.deviceId ?? '';
  const { id } = startConversation(call, {
    provider: step.provider,
    deviceId,
    workspaceId: plan.workspaceId,
    title,
    parent: plan.sessionId,
  });
  // The limits become part of the message: the title Write with the limit No push is sent as
  // Write, an empty line, and Limits: No push.
  const limits = plan.limits?.[step.id]?.map(({ text }) => text) ?? [];
  const text = limits.length > 0 ? `${title}\n\nLimits: ${limits.join(' ')}` : title;
  const taskId = startTurn(call, id, { text, clientMessageId: randomUUID() });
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
