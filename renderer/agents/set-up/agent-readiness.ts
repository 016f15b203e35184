import type { AgentAvailability } from '../../../main/agents/computer/agent-availability.ts';
import { type ConversationAgent, isAcpProvider } from '../../../main/conversation/threads/agent-providers.ts';

/** The agent is wanted on this computer, and isn't installed or isn't signed in. */
export function needsLogin(info: AgentAvailability | undefined): boolean {
  return !!info && !info.paused && (info.missing === true || info.signedIn === false);
}

/** An ACP agent that the user added is signed in outside the product. */
export function signsInHere(provider: ConversationAgent, info?: Pick<AgentAvailability, 'builtIn'>): boolean {
  return !isAcpProvider(provider) || info?.builtIn === true;
}
