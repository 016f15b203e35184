/**
 * The application only speaks to https addresses of its own deployments. In a development run the stand-in
 * services answer for all of them: an address keeps its host as the first part of its path on loopback.
 */
const OWN_HOST = /(?:^|\.)noriva\.example$/;
const LOOPBACK_SCHEMES = new Map([
  ['https:', 'http:'],
  ['wss:', 'ws:'],
]);

/** Where an address of the application is answered on this machine. Any other address stays as it is. */
export function standInAddress(address: string, services = process.env.NORIVA_SERVICES): string {
  if (!services || !URL.canParse(address)) return address;
  const { protocol, host, hostname, pathname, search, hash } = new URL(address);
  const scheme = LOOPBACK_SCHEMES.get(protocol);
  if (!scheme || !OWN_HOST.test(hostname)) return address;
  return `${scheme}//${new URL(services).host}/${host}${pathname}${search}${hash}`;
}

/** The way back: the https address that a loopback address, or its path alone, stands for. */
export function applicationAddress(loopback: string): URL | undefined {
  const { pathname, search, hash } = new URL(loopback, 'http://127.0.0.1');
  const address = `https:/${pathname}${search}${hash}`;
  return URL.canParse(address) && OWN_HOST.test(new URL(address).hostname) ? new URL(address) : undefined;
}
