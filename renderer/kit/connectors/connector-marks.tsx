import { connectorBrands } from './connector-brands.ts';
import { ConnectorLogo } from './connector-logo.tsx';
import styles from './connector-marks.module.css';
import { useKnownConnectors } from './use-known-connectors.ts';

interface ConnectorMarksProps {
  slugs?: readonly string[];
  /** Names of tools, each of which may be a connector's. */
  tools?: readonly string[];
}

/** The pictures of the connectors that a step used. */
export function ConnectorMarks({ slugs = [], tools = [] }: ConnectorMarksProps) {
  const brands = connectorBrands(useKnownConnectors() ?? [], slugs, tools);
  if (brands.length === 0) return null;
  return (
    <span className={styles.marks} aria-hidden="true">
      {brands.map((connector) => (
        <ConnectorLogo key={connector.slug} connector={connector} />
      ))}
    </span>
  );
}
