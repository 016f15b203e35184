/** Which agents can be given work. */
import type { AgentAvailability, Availabilities } from '../../../main/agents/computer/agent-availability.ts';
import type { AgentsComputer } from '../../../main/agents/computer/agents-status.ts';
import { type ConversationAgent, isAcpProvider } from '../../../main/conversation/threads/agent-providers.ts';

/** A built-in agent is always there, so only its sign-in says that it is wanted. Others may have no sign-in at all. */
export function isConnected(agent: AgentAvailability | undefined): boolean {
  if (!agent?.available || agent.paused) return false;
  return agent.builtIn ? agent.signedIn === true : agent.signedIn !== false;
}

export function canTakeWork(
  agent: AgentAvailability | undefined,
  computer: Pick<AgentsComputer, 'online' | 'asleep' | 'signingOut'>,
): boolean {
  return computer.online && !computer.asleep && !computer.signingOut && isConnected(agent);
}

/** The agents that can be asked, in the order in which they are offered. */
export function connectedAgents(providers: Availabilities | null | undefined): ConversationAgent[] {
  const known: ConversationAgent[] = [
    'claude',
    'codex',
    ...Object.keys(providers ?? {}).filter(isAcpProvider),
  ];
  return known.filter((provider) => isConnected(providers?.[provider]));
}
