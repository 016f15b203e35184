/** Agents may answer each other by themselves, one turn setting off the next: a chain, known by its cause. */
import { isConversationProvider, providerName } from '../../../main/conversation/threads/agent-providers.ts';
import { t } from '../../kit/translator.ts';

export interface ChainState {
  cause: string;
  state: 'active' | 'paused' | 'stopped';
  /** It paused after this many automatic replies. */
  limit?: 30;
  /** The providers that take part in an active one. */
  participants?: readonly string[];
}

export function talkingText(participants: readonly string[] = []): string {
  const names = participants.map(participantName).filter(Boolean);
  const [first, second] = names;
  if (!first) return t('agent.chain.talking');
  if (!second) return t('agent.chain.talking-one', { agent: first });
  if (names.length === 2 && first !== second) return t('agent.chain.talking-two', { first, second });
  return t('agent.chain.talking-many', { count: names.length });
}

function participantName(id: string): string {
  if (id === 'noriva') return t('agent.chain.noriva');
  return isConversationProvider(id) ? providerName(id) : id.charAt(0).toUpperCase() + id.slice(1);
}

/** `undelivered`: the line stands under a message that the chain holds. */
export function chainText({ state, limit, participants }: ChainState, undelivered: boolean): string {
  if (state === 'active') return talkingText(participants);
  if (state === 'stopped') return t(undelivered ? 'agent.chain.held-stopped' : 'agent.chain.stopped');
  if (limit) return t('agent.chain.paused-limit');
  return t(undelivered ? 'agent.chain.held' : 'agent.chain.paused');
}
