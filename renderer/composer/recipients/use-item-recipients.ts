import { useMemo } from 'react';
import { useAgentsStatus } from '../../kit/status/agents.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import type { AgentChoice } from '../../kit/threads/recipients.ts';
import { askChoices } from './agent-choices.ts';

/** The agents that an item can be sent to. Tovra takes words only. */
export function useItemRecipients(): readonly AgentChoice[] {
  const experiments = useExperiments();
  const agents = useAgentsStatus();
  return useMemo(
    () => askChoices(experiments, agents).filter(({ provider }) => provider !== 'tovra'),
    [experiments, agents],
  );
}
