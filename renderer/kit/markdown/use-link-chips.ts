import { useContext, useEffect, useMemo, useState } from 'react';
import type { ConnectorCatalog } from '../../../main/library/connectors.ts';
import { useApi } from '../api.tsx';
import { createLogoMemory } from '../connectors/logo-memory.ts';
import { keptAnswer } from '../data/kept-answers.ts';
import { CONNECTORS_CACHE_KEY } from '../data/setting-reads.ts';
import { useCached } from '../data/use-cached.ts';
import type { LinkDefinitions } from '../notes/code-lines.ts';
import { PrStatusContext } from './contexts.ts';
import { appForLink, appsByHost, httpsLinksIn, type LinkChip, linkChipFor } from './link-apps.ts';

const NO_LINKS = 'link-chips:none';
const NO_DEFINITIONS: LinkDefinitions = {};

/** What stands beside the links of a text; nothing while they are all plain. */
export function useLinkChips(
  source: string,
  definitions = NO_DEFINITIONS,
): ((address: string) => LinkChip | undefined) | undefined {
  const statuses = useContext(PrStatusContext);
  const links = useMemo(
    () => [...httpsLinksIn(source), ...Object.values(definitions).flatMap(({ href }) => httpsLinksIn(href))],
    [source, definitions],
  );
  const apps = useApps(links.length > 0);
  const pictures = useLogos(links.flatMap((link) => (apps && appForLink(link, apps)?.logoUrl) || []));

  return useMemo(() => {
    if (pictures.size === 0 && !statuses) return undefined;
    const logoOf = (address: string) => pictures.get((apps && appForLink(address, apps)?.logoUrl) ?? '');
    return (address) => linkChipFor(address, logoOf, statuses ?? {});
  }, [apps, pictures, statuses]);
}

/** An older catalog is good enough for these. */
function useApps(wanted: boolean) {
  const { cache, connectors } = useApi();
  const { data } = useCached(
    async () => {
      if (!wanted) return undefined;
      return (await keptAnswer<ConnectorCatalog>(cache, CONNECTORS_CACHE_KEY)) ?? connectors.catalog();
    },
    wanted ? CONNECTORS_CACHE_KEY : NO_LINKS,
  );
  return useMemo(() => data && appsByHost(data.connectors), [data]);
}

const logos = createLogoMemory();

/** The pictures that were read so far. A reply that grows keeps them while those of a new link are on their way. */
function useLogos(addresses: readonly string[]): ReadonlyMap<string, string> {
  const { logo } = useApi().connectors;
  const wanted = [...new Set(addresses)].sort().join(' ');
  const [pictures, setPictures] = useState(() => knownLogos(wanted));

  useEffect(() => {
    let isOpen = true;
    const reads = wanted.split(' ').filter((address) => address && !logos.known.has(address));
    Promise.allSettled(reads.map((address) => logos.read(address, logo))).then(() => {
      if (!isOpen) return;
      const known = knownLogos(wanted);
      setPictures((shown) => (known.size === shown.size ? shown : known));
    });
    return () => {
      isOpen = false;
    };
  }, [wanted, logo]);

  return pictures;
}

function knownLogos(addresses: string): ReadonlyMap<string, string> {
  return new Map(
    addresses.split(' ').flatMap((address) => {
      const picture = logos.known.get(address);
      return picture ? [[address, picture] as const] : [];
    }),
  );
}
