/** Who the main chat can be with. */
import type { AgentAvailability } from '../../../main/agents/computer/agent-availability.ts';
import type { AgentsStatus } from '../../../main/agents/computer/agents-status.ts';
import {
  type ConversationAgent,
  type ConversationProvider,
  isAcpProvider,
  providerName,
} from '../../../main/conversation/threads/agent-providers.ts';
import type { AgentConversationRow } from '../../../main/conversation/threads/conversation-row.ts';
import type { MarkedProvider } from '../../kit/marks/agent-mark.tsx';
import { agentProductName } from '../../kit/threads/agent-names.ts';
import { isConnected } from '../../kit/threads/connected-agents.ts';
import type { MainChat } from '../../kit/threads/main-chat.ts';
import { language, t } from '../../kit/translator.ts';

/**
 * Only the providers are read, so a caller needn't have the whole status at hand.
 */
export type Agents = Pick<AgentsStatus, 'providers'>;

export interface AgentChoice {
  provider: MarkedProvider;
  name: string;
  ready: boolean;
  /** Why it isn't. */
  reason?: string;
  /** The conversation to go on with, instead of a new one. */
  chat?: { sessionId: string; title: string };
}

/**
 * The order is fixed for the first four, Noriva, Claude, Codex and Tovra, and goes by name after
 * them. An agent that isn't offered is left out, unless the main chat is with it.
 */
export function agentChoices(
  agents: Agents,
  conversations: readonly AgentConversationRow[],
  hasTovra: boolean,
  main: Pick<MainChat, 'provider'> | undefined,
): AgentChoice[] {
  const isMain = (provider: ConversationProvider) => main?.provider === provider;
  // Gives a list of one or none, so that an agent to be left out simply vanishes when the lists
  // are joined.
  const choiceOf = (provider: ConversationAgent): AgentChoice[] => {
    const availability = availabilityOf(agents, provider);
    const isOffered = availability && !availability.missing;
    // The main chat's own agent stays even if it is missing from the computer; without it, the
    // picker would have nothing to mark as selected.
    if (!isOffered && !isMain(provider)) return [];
    const name = agentProductName(provider);
    if (isConnected(availability)) return [{ provider, name, ready: true }];
    const reason = t(availability?.paused ? 'main-chat.paused' : 'main-chat.not-set-up');
    return [{ provider, name, ready: false, reason }];
  };
  // Goes on with the first of its conversations in the order given, and has no chat if there is
  // none.
  const tovra: AgentChoice = {
    provider: 'tovra',
    name: providerName('tovra'),
    ready: true,
    chat: conversations.find(({ provider }) => provider === 'tovra'),
  };
  // The main chat's provider is added because the computer may not list it. If it does, the name
  // is there twice, and byName drops the second.
  const added = [...Object.keys(agents.providers ?? {}), ...(main ? [main.provider] : [])].filter(
    isAcpProvider,
  );
  return [
    { provider: 'noriva', name: t('main-chat.noriva'), ready: true },
    ...choiceOf('claude'),
    ...choiceOf('codex'),
    ...(hasTovra || isMain('tovra') ? [tovra] : []),
    ...byName(added).flatMap(choiceOf),
  ];
}

/**
 * Undefined both while there are no providers at all and for one that isn't among them.
 */
export function availabilityOf({ providers }: Agents, provider: string): AgentAvailability | undefined {
  return providers?.[provider];
}

const inOrder = new Intl.Collator(language);

/** The agents by their names, each once. */
export function byName<Provider extends string>(providers: readonly Provider[]): Provider[] {
  // The set makes a new list, so sorting leaves the caller's own as it was.
  return [...new Set(providers)].sort((one, other) =>
    inOrder.compare(providerName(one), providerName(other)),
  );
}

/** A thread beside its agent. */
export function labelOf(name: string, title: string): string {
  // With the name 'Codex', a title of '' or 'Codex' gives 'Codex', and 'Fix tests' gives 'Codex ·
  // Fix tests'.
  return title === '' || title === name ? name : `${name} · ${title}`;
}
