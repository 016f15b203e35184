/** What stands beside a link: the mark of the application that it leads to, and how its pull request stands. */
import { entryOf, present } from '../../../main/base/values/stored-values.ts';
import { type PrStatuses, prLink } from '../../../main/conversation/threads/pull-request.ts';
import type { ConnectorEntry } from '../../../main/library/connectors/connectors.ts';
import { t } from '../translator.ts';
import { prTitle, prWord } from './pull-requests.ts';

export interface LinkChip {
  /** A picture's address. */
  logo?: string;
  /** For a bare address: what is shown in its place. */
  label?: string;
  state?: string;
  title?: string;
}

type App = Pick<ConnectorEntry, 'appUrl' | 'logoUrl' | 'connection'>;

const GITHUB = 'github.com';

export function hostOf(address: string): string | undefined {
  const url = URL.parse(address);
  const isWeb = url?.protocol === 'https:' || url?.protocol === 'http:';
  return isWeb ? url.hostname.replace(/^www\./, '') : undefined;
}

const ADDRESS = /https:\/\/[^\s<>()[\]{}"'`]+/g;

/** The addresses in a text, each once and without the signs of the sentence around it. */
export function httpsLinksIn(text: string): string[] {
  return [...new Set(text.match(ADDRESS)?.map(withoutEndSigns))];
}

/** Read from the end: as a pattern this takes the square of a long run of such signs. */
function withoutEndSigns(address: string): string {
  let end = address.length;
  while ('.,;:!?*_~'.includes(address.charAt(end - 1))) end--;
  return address.slice(0, end);
}

/** Connectors by the host of their application. Where two share one, nobody can tell whose a link is. */
export type AppsByHost = ReadonlyMap<string, App | undefined>;

export function appsByHost(connectors: readonly App[]): AppsByHost {
  const apps = new Map<string, App | undefined>();
  for (const connector of connectors) {
    const host = connector.appUrl && hostOf(connector.appUrl);
    if (host) apps.set(host, apps.has(host) ? undefined : connector);
  }
  return apps;
}

/** The application whose mark a link shows: a connected one, or GitHub for a pull request. */
export function appForLink(address: string, apps: AppsByHost): App | undefined {
  if (prLink(address)) return apps.get(GITHUB);
  const app = apps.get(hostOf(address) ?? '');
  return app?.connection.state === 'connected' ? app : undefined;
}

/** `logoOf` answers the picture that was read for an address. */
export function linkChipFor(
  address: string,
  logoOf: (address: string) => string | undefined,
  statuses: PrStatuses,
): LinkChip | undefined {
  const logo = logoOf(address);
  const link = prLink(address);
  const known = link && entryOf(statuses, link.url);
  if (!known) return logo ? { logo } : undefined;
  return present({
    logo,
    label: t('links.pr', { number: link.number }),
    state: t(`links.state.${prWord(known.status)}`),
    title: prTitle(known.status),
  });
}
