import type { HandedSource, HandedTodo } from '../conversation/message/handed-context.ts';
import type { ConversationAgent } from '../conversation/threads/agent-providers.ts';
import type { HandoffBrief } from './handoff.ts';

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
  basis?: 'named' | 'memory' | 'recommendation' | 'only_ready';
  brief: HandoffBrief;
  /** The step that it waits for. */
  after?: string;
  startsWhen?: string;
  todo?: HandedTodo;
  sources?: HandedSource[];
}
