/*
 * Wraps the agents' calls that pause, rename and remove so that a failed write reaches the page as
 * text and not as a rejection. Each write goes through attempt, which clears the caller's problem,
 * awaits the call and hands a failure to onProblem. The promises therefore resolve after a failure
 * too, and a caller learns of it through onProblem alone.
 */
import { useState } from 'react';
import type { AgentsComputer } from '../../../main/agents/computer/agents-status.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { useApi } from '../../kit/api.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { onAny } from '../../kit/formats/device-wording.ts';
import { agentProductName } from '../../kit/threads/agent-names.ts';
import { t } from '../../kit/translator.ts';

export type OnProblem = (problem: string | undefined) => void;

export type AgentWrites = ReturnType<typeof useAgentWrites>;

/** The writes of the agents' settings. What they change shows once the status says so. */
export function useAgentWrites(onProblem: OnProblem) {
  const { agents } = useApi();
  // Set while a provider is being resumed as well as while it is being paused.
  const [pausing, setPausing] = useState<ConversationProvider>();

  async function attempt(write: () => Promise<unknown>, fallback: string) {
    onProblem(undefined);
    try {
      await write();
    } catch (error) {
      onProblem(failureText(error, fallback));
    }
  }

  return {
    pausing,
    async pause(provider: ConversationProvider, paused: boolean) {
      const name = agentProductName(provider);
      setPausing(provider);
      const failed = t(paused ? 'agents.pause-failed' : 'agents.resume-failed', { name });
      await attempt(() => agents.setPaused(provider, paused), failed);
      // Reached after a failed write too, because attempt catches the error, so the provider
      // doesn't stay marked.
      setPausing(undefined);
    },
    rename: (deviceId: string, name: string) =>
      attempt(() => agents.renameMac(deviceId, name), t('agents.rename-failed')),
    remove: (computer: AgentsComputer | 'this') =>
      attempt(
        () => (computer === 'this' ? agents.removeThisMac() : agents.removeMac(computer.deviceId)),
        onAny(t('agents.remove-failed')),
      ),
  };
}
