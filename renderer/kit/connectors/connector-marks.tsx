import type { ConnectorCatalog } from '../../../main/library/connectors.ts';
import { useApi } from '../api.tsx';
import { keptAnswer } from '../data/kept-answers.ts';
import { CONNECTORS_CACHE_KEY } from '../data/setting-reads.ts';
import { useCached } from '../data/use-cached.ts';
import { connectorBrands } from './connector-brands.ts';
import { ConnectorLogo } from './connector-logo.tsx';
import styles from './connector-marks.module.css';

interface ConnectorMarksProps {
  slugs?: readonly string[];
  /** Names of tools, each of which may be a connector's. */
  tools?: readonly string[];
}

/** The pictures of the connectors that a step used. An older catalog is good enough for these. */
export function ConnectorMarks({ slugs = [], tools = [] }: ConnectorMarksProps) {
  const { cache, connectors } = useApi();
  const { data } = useCached(
    async () => (await keptAnswer<ConnectorCatalog>(cache, CONNECTORS_CACHE_KEY)) ?? connectors.catalog(),
    CONNECTORS_CACHE_KEY,
  );
  const brands = data ? connectorBrands(data.connectors, slugs, tools) : [];
  if (brands.length === 0) return null;
  return (
    <span className={styles.marks} aria-hidden="true">
      {brands.map((connector) => (
        <ConnectorLogo key={connector.slug} connector={connector} />
      ))}
    </span>
  );
}
