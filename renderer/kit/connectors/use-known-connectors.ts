import type { ConnectorCatalog, ConnectorEntry } from '../../../main/library/connectors/connectors.ts';
import { useApi } from '../api.tsx';
import { keptAnswer } from '../data/kept-answers.ts';
import { CONNECTORS_CACHE_KEY } from '../data/setting-reads.ts';
import { useCached } from '../data/use-cached.ts';

const NOT_WANTED = 'link-chips:none';

/** For the marks beside links and steps: an older catalog is good enough, and nothing is read where none is wanted. */
export function useKnownConnectors(wanted = true): readonly ConnectorEntry[] | undefined {
  const { cache, connectors } = useApi();
  const { data } = useCached(
    async () => {
      if (!wanted) return undefined;
      return (await keptAnswer<ConnectorCatalog>(cache, CONNECTORS_CACHE_KEY)) ?? connectors.catalog();
    },
    wanted ? CONNECTORS_CACHE_KEY : NOT_WANTED,
  );
  return data?.connectors;
}
