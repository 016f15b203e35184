/** How an agent stands on this computer. */
import type { AgentAvailability } from '../../../main/agents/computer/agent-availability.ts';
import type { AgentsStatus } from '../../../main/agents/computer/agents-status.ts';
import { type ConversationAgent, isAcpProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { onThis } from '../../kit/formats/device-wording.ts';
import { t } from '../../kit/translator.ts';

/**
 * The first two are listed even when providers is null; the others follow in the order of their
 * keys, and only if marked as built in.
 */
export function builtInAgents({ providers }: Pick<AgentsStatus, 'providers'>): ConversationAgent[] {
  const others = Object.keys(providers ?? {}).filter(isAcpProvider);
  return ['claude', 'codex', ...others.filter((provider) => providers?.[provider]?.builtIn)];
}

export function isLimited(
  { devices, thisMacId }: AgentsStatus,
  provider: ConversationAgent,
  now: number,
): boolean {
  // Only this computer's own entry counts. Where the device, its limits or the provider is absent,
  // this is undefined and the agent isn't limited.
  const limit = devices.find(({ deviceId }) => deviceId === thisMacId)?.limits?.[provider];
  // A limit without a reset time holds until it is gone from the status. Both times must be in the
  // same unit.
  return limit !== undefined && (limit.resetsAt === undefined || limit.resetsAt > now);
}

/**
 * The first check that fits wins, so the order is the ranking: paused, signed out, missing,
 * unavailable, and only then the signed-in lines.
 */
export function providerText(agent: AgentAvailability | undefined): string {
  if (!agent) return onThis(t('agents.provider.checked-later'));
  const { signedIn, available, version, source } = agent;
  const notInstalled = t('agents.provider.not-installed');
  if (agent.paused) return t('agents.provider.paused');
  // Only a plain false counts. Undefined means that the sign-in isn't known, and goes on to the
  // checks below.
  if (signedIn === false)
    return agent.appSignedIn
      ? t('agents.provider.app-signed-in')
      : onThis(t('agents.provider.not-signed-in'));
  if (agent.missing) return agent.appInstalled ? t('agents.provider.app-found') : onThis(notInstalled);
  if (!available) return onThis(agent.reason ?? notInstalled);
  // Unknown sign-in is told only for built-in agents; for the others it reads as signed in.
  if (agent.builtIn && signedIn === undefined) return t('agents.provider.checking-sign-in');
  if (!version) return t('agents.provider.signed-in');
  const line = t('agents.provider.signed-in-version', { version });
  // The source is part of the translation key, so each possible source needs its own text.
  return source ? `${line} · ${t(`agents.provider.from.${source}`)}` : line;
}
