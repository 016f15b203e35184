import { useEffect, useMemo, useState } from 'react';
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import type { CoreStatus, LocalRequest } from '../../../main/agents/daemon/core-status.ts';
import type { AgentRequest } from '../../../main/conversation/events/agent-request.ts';
import { tasklessRequests } from '../../../main/shell/attention/asking.ts';
import { useApi } from '../api.tsx';
import { withKnownParts } from '../data/unchanged-parts.ts';
import { followState, useCoreState } from './core-state.ts';

export const CHECKING: AgentsView = { state: 'checking', providers: null, devices: [] };

/** The account's computers and their agents. */
export function useAgentsStatus(): AgentsView {
  const { agents } = useApi();
  return useCoreState('agents-status', { get: agents.getStatus, onChange: agents.onStatusChange }, CHECKING);
}

/** What runs on this computer. */
export function useCoreStatus(): CoreStatus | undefined {
  const { core } = useApi();
  return useCoreState('core-status', { get: core.getStatus, onChange: core.onChange }, undefined);
}

/** What an agent asks before its turn has a task. */
export function useTasklessRequest(conversationId: string): AgentRequest | undefined {
  const { core } = useApi();
  const [requests, setRequests] = useState<readonly LocalRequest[]>([]);
  useEffect(
    () =>
      followState({ get: core.getStatus, onChange: core.onChange }, ({ localRequests }) =>
        setRequests((known) => withKnownParts(known, localRequests)),
      ),
    [core],
  );
  return useMemo(
    () => tasklessRequests(requests).find((request) => request.conversationId === conversationId),
    [requests, conversationId],
  );
}
