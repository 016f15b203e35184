/** Which agents can be given work. */
import type { Computer } from '../../../main/agents/computer/agents-status.ts';
import type {
  Availabilities,
  ProviderAvailability,
} from '../../../main/agents/computer/provider-availability.ts';
import { type ConversationAgent, isAcpProvider } from '../../../main/conversation/threads/agent-providers.ts';

/** A built-in agent is always there, so only its sign-in says that it is wanted. Others may have no sign-in at all. */
export function isConnected(agent: ProviderAvailability | undefined): boolean {
  if (!agent?.available || agent.paused) return false;
  return agent.builtIn ? agent.signedIn === true : agent.signedIn !== false;
}

export function canTakeWork(
  agent: ProviderAvailability | undefined,
  computer: Pick<Computer, 'online' | 'asleep' | 'signingOut'>,
): boolean {
  return computer.online && !computer.asleep && !computer.signingOut && isConnected(agent);
}

/** In the order in which they are offered. */
export function connectedAgents(providers: Availabilities | null | undefined): ConversationAgent[] {
  const known: ConversationAgent[] = [
    'claude',
    'codex',
    ...Object.keys(providers ?? {}).filter(isAcpProvider),
  ];
  return known.filter((provider) => isConnected(providers?.[provider]));
}
