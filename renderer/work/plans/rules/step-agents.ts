/** Which agents a step may go to: those that are connected on its own computer. */
import type { AgentsComputer, AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import type { PlanRecord } from '../../../../main/agents/messages/plan-record.ts';
import {
  type ConversationAgent,
  isConversationAgent,
  providerName,
} from '../../../../main/conversation/threads/agent-providers.ts';
import type { PlanStep } from '../../../../main/library/transcript/agent-plan.ts';
import { computerName } from '../../../kit/threads/computer-name.ts';
import { connectedAgents } from '../../../kit/threads/connected-agents.ts';

/** A step as its card shows it, which the user may have given to another agent. */
export interface ShownStep extends Omit<PlanStep, 'basis'> {
  basis?: PlanStep['basis'] | 'picked';
}

/** A card names a step's computer; a record knows it only by its id. */
export interface StepPlace {
  deviceId?: string;
  mac?: string;
}

export interface PlacedStep extends StepPlace {
  provider: string;
}

type Computers = Pick<AgentsStatus, 'devices'>;

export function canChange(plan: PlanRecord | undefined): boolean {
  return plan?.agentChange === true;
}

export function stepComputer(
  { deviceId, mac }: StepPlace,
  { devices }: Computers,
): AgentsComputer | undefined {
  return devices.find((device) => (deviceId ? device.deviceId === deviceId : device.name === mac));
}

export function stepAgents(step: StepPlace, agents: Computers): ConversationAgent[] {
  return connectedAgents(stepComputer(step, agents)?.providers);
}

export function stepConnected(step: StepPlace, agent: ConversationAgent, agents: Computers): boolean {
  return stepAgents(step, agents).includes(agent);
}

export function changeChoices(step: PlacedStep, agents: Computers): ConversationAgent[] {
  return stepAgents(step, agents).filter((agent) => agent !== step.provider);
}

/** The agents that could take over all of these steps which aren't theirs already. */
export function handToChoices(steps: readonly PlacedStep[], agents: Computers): ConversationAgent[] {
  const candidates = new Set(steps.flatMap((step) => stepAgents(step, agents)));
  return [...candidates].filter((agent) => {
    const moved = steps.filter(({ provider }) => provider !== agent);
    return moved.length > 0 && moved.every((step) => stepConnected(step, agent, agents));
  });
}

export function withAgent(step: PlanStep, agent: string | undefined): ShownStep {
  if (agent === step.provider || !isConversationAgent(agent)) return step;
  return { ...step, provider: agent, agent: providerName(agent), basis: 'picked' };
}

/** A record may name an agent that this version doesn't know: it is drawn like an added one, by its initial. */
export function markedAgent(provider: string): ConversationAgent {
  return isConversationAgent(provider) ? provider : `acp:${provider}`;
}

/** A step's agent. Its computer is named only when it is another one. */
export function stepName({ agent, mac }: Pick<PlanStep, 'agent' | 'mac'>, agents: AgentsStatus): string {
  const here = computerName(agents);
  return here && here !== mac ? `${agent} · ${mac}` : agent;
}
