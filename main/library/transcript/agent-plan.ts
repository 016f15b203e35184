import {
  filledText,
  listOf,
  oneOf,
  present,
  readAll,
  recordOf,
  spokenText,
} from '../../base/values/stored-values.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import {
  type HandedSource,
  type HandedTodo,
  handedSourcesOf,
  handedTodoOf,
} from '../../conversation/message/handed-context.ts';
import { type ConversationAgent, isConversationAgent } from '../../conversation/threads/agent-providers.ts';
import { metadataOf } from './event-facts.ts';
import { type HandoffBrief, parseHandoffBrief } from './handoff.ts';

const BASES = ['named', 'memory', 'recommendation', 'only_ready'] as const;

/** A plan as the product AI proposed it. How far it has come is the plan record's matter. */
export interface AgentPlan {
  planId: string;
  /** The plan is a single step that it asks about first. */
  ask?: boolean;
  steps: PlanStep[];
}

export interface PlanStep {
  id: string;
  provider: ConversationAgent;
  agent: string;
  /** The name of the computer. */
  mac: string;
  deviceId?: string;
  folder?: string;
  text: string;
  /** Why this agent. */
  basis?: (typeof BASES)[number];
  brief: HandoffBrief;
  /** The step that it waits for. */
  after?: string;
  startsWhen?: string;
  todo?: HandedTodo;
  sources?: HandedSource[];
}

export function agentPlansOf(event: SessionEvent): AgentPlan[] {
  return readAll(metadataOf(event).agentPlan, planOf);
}

/** A single step that doesn't read costs the whole plan: nobody approves a part of one. */
export function planOf(value: unknown): AgentPlan | undefined {
  const plan = recordOf(value);
  const planId = filledText(plan.planId);
  const steps = readAll(plan.steps, stepOf);
  if (plan.version !== 1 || !planId || steps.length === 0 || steps.length < listOf(plan.steps).length)
    return undefined;
  return present<AgentPlan>({ planId, ask: (plan.ask === true && steps.length === 1) || undefined, steps });
}

export function stepOf(value: unknown): PlanStep | undefined {
  const step = recordOf(value);
  const { provider } = step;
  const id = filledText(step.id);
  const [agent, mac, text, after] = [step.agent, step.mac, step.text, step.after].map(spokenText);
  const brief = parseHandoffBrief(step.brief);
  if (!isConversationAgent(provider) || !id || !agent || !mac || !text || !brief) return undefined;
  return present<PlanStep>({
    id,
    provider,
    agent,
    mac,
    deviceId: spokenText(step.deviceId),
    folder: spokenText(step.folder),
    text,
    basis: oneOf(BASES, step.basis),
    brief,
    after,
    startsWhen: after && spokenText(step.startsWhen),
    todo: handedTodoOf(step.todo),
    sources: handedSourcesOf(step.sources),
  });
}
