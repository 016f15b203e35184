import { useEffect, useReducer, useState } from 'react';
import type { ConnectorEntry } from '../../../main/library/connectors.ts';
import { useApi } from '../api.tsx';
import styles from './connector-logo.module.css';
import { createLogoMemory } from './logo-memory.ts';

interface ConnectorLogoProps {
  connector: Pick<ConnectorEntry, 'name' | 'logoUrl'>;
  size?: 20 | 30 | 40;
}

/** A connector's picture, or its initial while there is none. The name stands beside it. */
export function ConnectorLogo({ connector, size = 20 }: ConnectorLogoProps) {
  const picture = useLogo(connector.logoUrl);
  const [undrawable, setUndrawable] = useState<string>();
  const drawn = picture && picture !== undrawable;
  return (
    <span className={styles.tile} data-size={size} data-letter={!drawn || undefined} aria-hidden="true">
      {drawn ? (
        <img src={picture} alt="" draggable={false} onError={() => setUndrawable(picture)} />
      ) : (
        [...connector.name][0]?.toUpperCase()
      )}
    </span>
  );
}

const logos = createLogoMemory();

function useLogo(url: string): string | null | undefined {
  const { logo } = useApi().connectors;
  const [, redraw] = useReducer((drawings: number) => drawings + 1, 0);

  useEffect(() => {
    if (!url || logos.known.has(url)) return;
    let wanted = true;
    logos.read(url, logo).then(
      () => wanted && redraw(),
      () => {},
    );
    return () => {
      wanted = false;
    };
  }, [url, logo]);

  return logos.known.get(url);
}
