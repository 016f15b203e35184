/** Chains of turns in which agents answer each other without the user, who can let one go on or end it. */
import { t } from '../../../catalogs/app-language.ts';
import type { QuarroApi } from '../../account/back-end/back-end-client.ts';
import { isTurnedDown } from '../../account/back-end/quarro-api-error.ts';
import { AgentsError } from '../agents-error.ts';
import type { ActiveChains } from '../messages/plan-record.ts';

export interface AgentChainsDeps {
  api: Pick<QuarroApi, 'continueChain' | 'activeChains' | 'stopChain'>;
  /** None for a conversation that isn't an agent's. */
  titleOf: (sessionId: string) => Promise<string | undefined>;
}

export interface AgentChains {
  /** Fails with a line for each conversation that it didn't reach; the others have gone on by then. */
  continueChain: (cause: string, messageId: string, sourceSessionId: string) => Promise<void>;
  activeChains: (sessionId: string) => Promise<ActiveChains>;
  stopChain: (cause: string) => Promise<void>;
}

export function createAgentChains({ api, titleOf }: AgentChainsDeps): AgentChains {
  /** By chain, the message of a press that had no answer: the next press sends that one again, and makes no second. */
  const unanswered = new Map<string, string>();

  async function lineFor({ to, code }: { to: string; code: string }): Promise<string> {
    const thread = (await titleOf(to)) || t('agent.chain.noriva');
    return t('agent.chain.not-continued', { thread, reason: reasonOf(code) });
  }

  return {
    async continueChain(cause, newId, sourceSessionId) {
      const text = t('agent.chain.continue');
      const messageId = unanswered.get(cause) ?? newId;
      unanswered.set(cause, messageId);
      const { failed } = await api
        .continueChain(cause, { messageId, text, sourceSessionId })
        .catch((failure) => {
          if (isTurnedDown(failure)) unanswered.delete(cause);
          throw failure;
        });
      unanswered.delete(cause);
      if (failed.length > 0) throw new AgentsError((await Promise.all(failed.map(lineFor))).join(' '));
    },
    async activeChains(sessionId) {
      const chains = await api.activeChains(sessionId);
      // One that went on after all has its message. Should it pause again, it takes a new one.
      for (const cause of chains.causes) if (!chains.paused.includes(cause)) unanswered.delete(cause);
      return chains;
    },
    async stopChain(cause) {
      await api.stopChain(cause);
    },
  };
}

function reasonOf(code: string): string {
  if (code === 'workspace_not_found') return t('agent.chain.reason-folder');
  if (code === 'device_removed') return t('agent.chain.reason-computer');
  return t(code === 'unreachable' ? 'agent.chain.reason-unreachable' : 'agent.chain.reason-other');
}
