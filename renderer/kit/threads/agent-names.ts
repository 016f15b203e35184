import {
  type ConversationProvider,
  providerName,
} from '../../../main/conversation/threads/agent-providers.ts';
import type { MarkedProvider } from '../marks/agent-mark.tsx';
import { t } from '../translator.ts';

/** An agent's name as its maker writes it, where it is chosen. */
export function agentProductName(provider: ConversationProvider): string {
  return provider === 'claude' ? 'Claude Code' : providerName(provider);
}

export function providerNameOf(provider: MarkedProvider): string {
  return provider === 'noriva' ? t('ask.noriva') : providerName(provider);
}

/** A thread's name beside those of other agents. */
export function fullName(provider: MarkedProvider, title = ''): string {
  const agent = providerNameOf(provider);
  return title && title !== agent ? t('chat.mention-here', { agent, title }) : agent;
}

/** The same name in its pieces, for where they are set apart. */
export function nameParts(provider: MarkedProvider, title = ''): { agent: string; title?: string } {
  const agent = providerNameOf(provider);
  return title && title !== agent ? { agent, title } : { agent };
}
