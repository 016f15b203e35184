import { useState } from 'react';
import type { ConnectorEntry } from '../../../main/library/connectors/connectors.ts';
import styles from './connector-logo.module.css';
import { useLogos } from './use-logos.ts';

interface ConnectorLogoProps {
  connector: Pick<ConnectorEntry, 'name' | 'logoUrl'>;
  size?: 20 | 30 | 40;
}

/** A connector's picture, or its initial while there is none. The name stands beside it. */
export function ConnectorLogo({ connector: { name, logoUrl }, size = 20 }: ConnectorLogoProps) {
  const picture = useLogos([logoUrl]).get(logoUrl);
  const [undrawable, setUndrawable] = useState<string>();
  const drawn = picture && picture !== undrawable;
  return (
    <span className={styles.tile} data-size={size} data-letter={!drawn || undefined} aria-hidden="true">
      {drawn ? (
        <img src={picture} alt="" draggable={false} onError={() => setUndrawable(picture)} />
      ) : (
        [...name][0]?.toUpperCase()
      )}
    </span>
  );
}
