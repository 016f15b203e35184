import { useEffect, useEffectEvent, useMemo } from 'react';
import type { ActiveChains } from '../../../main/agents/messages/plan-record.ts';
import { paced } from '../../../main/base/paced.ts';
import { schedule } from '../../../main/base/schedule.ts';
import { useApi } from '../../kit/api.tsx';
import { betweenSteps, followChanges } from '../../kit/data/library-changes.ts';
import { useAsync } from '../../kit/data/use-cached.ts';
import { useWindowShown } from '../../kit/page/presence.ts';

const WITH_CHAIN_MS = 3000;
const WITHOUT_CHAIN_MS = 60_000;

const NO_CHAINS: ActiveChains = { causes: [], paused: [] };

/** The chains that run or have paused in a room, the paused ones first. Asked for only while somebody may be looking. */
export function useActiveChains(roomId: string | undefined) {
  const { agents, library } = useApi();
  const polled = useWindowShown() ? roomId : undefined;
  const { data = NO_CHAINS, refresh } = useAsync(
    async () => (polled ? agents.activeChains(polled) : NO_CHAINS),
    polled ? `active-chains:${polled}` : 'no-chains',
  );

  const chains = useMemo(() => {
    const { causes, paused, labels = {}, participants = {} } = data;
    return { causes: [...new Set([...paused, ...causes])], paused, labels, participants, refresh };
  }, [data, refresh]);

  const period = chains.causes.length > 0 ? WITH_CHAIN_MS : WITHOUT_CHAIN_MS;
  const poll = useEffectEvent(refresh);
  useEffect(() => {
    if (!polled) return;
    const timer = setInterval(() => poll(), period);
    return () => clearInterval(timer);
  }, [polled, period]);

  useEffect(() => {
    if (!polled) return;
    const matters = betweenSteps(polled);
    // A busy agent goes on to another kind of step several times a second.
    const changed = paced<void>(() => poll(), schedule, WITH_CHAIN_MS);
    return followChanges(library, (change) => {
      if (change.kind === 'events' && matters(change)) changed();
    });
  }, [polled, library]);

  return chains;
}
