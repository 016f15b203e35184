/**
 * Links of the application's own scheme, such as "noriva://open?link=…". They come from outside: whatever isn't
 * exactly one of them is nothing.
 */
const MAX_URL_LENGTH = 200;
const LINK_ID = /^[A-Za-z0-9_-]{22}$/;

/** A link without an id the back end could know still asks for the application itself. */
export interface OpenLink {
  id?: string;
}

/** Builds that can be installed side by side each have a scheme of their own. */
export function openLinkScheme(appName: string): string {
  if (appName === 'Noriva Staging') return 'noriva-staging';
  return appName === 'Noriva Internal' ? 'noriva-internal' : 'noriva';
}

export function parseOpenLink(url: string, scheme: string): OpenLink | undefined {
  if (url.length > MAX_URL_LENGTH || !URL.canParse(url)) return undefined;
  const { protocol, host, searchParams } = new URL(url);
  if (protocol !== `${scheme}:` || host !== 'open') return undefined;
  const id = searchParams.get('link') ?? '';
  return LINK_ID.test(id) ? { id } : {};
}

/** The link that the system started the application with. */
export function openLinkInArgv(argv: readonly string[], scheme: string): OpenLink | undefined {
  const link = argv.find((argument) => argument.startsWith(`${scheme}://`));
  return link === undefined ? undefined : parseOpenLink(link, scheme);
}
