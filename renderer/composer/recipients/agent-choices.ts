/** The agents that new work can be handed to, with what a person should know before choosing one. */
import { AGENT_AUTO_ROUTING, PROPOSALS } from '../../../main/account/feature-flags.ts';
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import { dotted } from '../../../main/base/values/text.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { ExperimentsState } from '../../../main/shell/features/experiments-state.ts';
import { onAny, onThis } from '../../kit/formats/device-wording.ts';
import { providerNameOf } from '../../kit/threads/agent-names.ts';
import { connectedAgents } from '../../kit/threads/connected-agents.ts';
import type { AgentChoice } from '../../kit/threads/recipients.ts';
import { t } from '../../kit/translator.ts';
import { usageHint } from '../../kit/usage/usage-words.ts';
import type { MentionChoice, MentionSetup } from './mention-setup.ts';

export const MAC_AWAY = onAny(t('agent-choices.mac-away'));

export function connectedAgentChoices(experiments: ExperimentsState, agents: AgentsView): AgentChoice[] {
  const queued = awayLine(agents);
  const thisComputer = agents.devices.find(({ deviceId }) => deviceId === agents.thisMacId);
  const choices = connectedAgents(agents.providers).map((provider): AgentChoice => {
    if (queued) return { provider, queued };
    const usage = usageHint(thisComputer?.usage?.[provider], Date.now());
    return usage ? { provider, usage } : { provider };
  });
  return experiments.tovra === 'connected' ? [...choices, { provider: 'tovra' }] : choices;
}

function awayLine({ state, devices, connectError }: AgentsView): string | undefined {
  if (state === 'not_running') {
    return onThis(t(connectError ? 'sidebar.status.connect-failed' : 'sidebar.status.connecting'));
  }
  return state === 'ready' && !devices.some(({ online }) => online) ? MAC_AWAY : undefined;
}

export function askChoices(experiments: ExperimentsState, agents: AgentsView): AgentChoice[] {
  return experiments.flags[AGENT_AUTO_ROUTING] ? connectedAgentChoices(experiments, agents) : [];
}

export function mentionChoices(
  experiments: ExperimentsState,
  agents: AgentsView,
  conversations: readonly AgentConversationRow[],
): MentionChoice[] {
  if (!experiments.flags[PROPOSALS]) return [];
  return connectedAgentChoices(experiments, agents)
    .filter(({ provider }) => provider !== 'tovra')
    .map((choice) => ({
      ...choice,
      name: providerNameOf(choice.provider),
      for: onThis(t('agent-choices.for-mac')),
      load: loadLine(conversations.filter(({ provider }) => provider === choice.provider)),
    }));
}

function loadLine(rows: readonly AgentConversationRow[]): string {
  const needing = rows.filter(({ needsYou }) => needsYou).length;
  const working = rows.filter(({ needsYou, running }) => running && !needsYou).length;
  const counts = [
    needing > 0 && t('agent-choices.needs-you', { count: needing }),
    working > 0 && t('agent-choices.working', { count: working }),
  ];
  return dotted(...counts) || t('agent-choices.free');
}

/** From an agent's thread, a topic with the product AI can be started as well. */
export function newThreadChoices(
  choices: readonly MentionChoice[],
  here: Pick<MentionSetup['here'], 'provider'>,
): readonly MentionChoice[] {
  if (here.provider === 'noriva') return choices;
  const name = providerNameOf('noriva');
  return [...choices, { provider: 'noriva', name, for: t('chat.mention-noriva-for'), load: '' }];
}
