import { useContext, useMemo } from 'react';
import { useKnownConnectors } from '../connectors/use-known-connectors.ts';
import { useLogos } from '../connectors/use-logos.ts';
import type { LinkDefinitions } from '../notes/code-lines.ts';
import { PrStatusContext } from './contexts.ts';
import { appForLink, appsByHost, httpsLinksIn, type LinkChip, linkChipFor } from './link-apps.ts';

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
  const connectors = useKnownConnectors(links.length > 0);
  const apps = useMemo(() => connectors && appsByHost(connectors), [connectors]);
  const pictures = useLogos(links.flatMap((link) => (apps && appForLink(link, apps)?.logoUrl) || []));

  return useMemo(() => {
    if (pictures.size === 0 && !statuses) return undefined;
    const logoOf = (address: string) => pictures.get((apps && appForLink(address, apps)?.logoUrl) ?? '');
    return (address) => linkChipFor(address, logoOf, statuses ?? {});
  }, [apps, pictures, statuses]);
}
