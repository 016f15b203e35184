import { useContext, useEffect, useMemo, useReducer } from 'react';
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

/** The pictures that were read so far. */
function useLogos(addresses: readonly string[]): ReadonlyMap<string, string> {
  const { logo } = useApi().connectors;
  const [reads, countRead] = useReducer((count: number) => count + 1, 0);
  const wanted = [...new Set(addresses)].sort().join(' ');

  useEffect(() => {
    const unknown = wanted.split(' ').filter((address) => address && !logos.known.has(address));
    if (unknown.length === 0) return;
    let isWanted = true;
    Promise.allSettled(unknown.map((address) => logos.read(address, logo))).then(
      () => isWanted && countRead(),
    );
    return () => {
      isWanted = false;
    };
  }, [wanted, logo]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each read may have added to what is known
  return useMemo(() => {
    const known = wanted.split(' ').map((address) => [address, logos.known.get(address)] as const);
    return new Map(known.flatMap(([address, picture]) => (picture ? [[address, picture]] : [])));
  }, [wanted, reads]);
}
