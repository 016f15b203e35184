import { randomUUID } from 'node:crypto';
import { Refusal } from '../server/router.ts';

/** A sign-in on the pages of Google or Apple, which the system browser shows. */
export interface BrowserVisit {
  id: string;
  provider: string;
  /** The address of the provider's page. */
  page: string;
  /** Where the browser goes from there: the application listens. */
  returnTo: string;
  /** Lets the application fetch what came of it. */
  nonce: string;
  /** The address of the account chosen there, or nothing in it when the person cancelled. */
  chosen?: string;
  status: 'unverified' | 'verified' | 'transferable' | 'failed';
}

export const PROVIDERS = new Map([
  ['google', 'Google'],
  ['apple', 'Apple'],
]);

export function startVisit(form: URLSearchParams, origin: string): BrowserVisit {
  const provider = form.get('strategy')?.replace(/^oauth_/, '') ?? '';
  const returnTo = form.get('redirect_url') ?? '';
  if (!PROVIDERS.has(provider)) throw new Refusal(422, 'form_param_value_invalid');
  if (!isLoopback(returnTo)) throw new Refusal(422, 'resource_missmatch');
  const id = randomUUID();
  return {
    id,
    provider,
    page: `${origin}/continue/${id}`,
    returnTo,
    nonce: randomUUID(),
    status: 'unverified',
  };
}

/** Only a listener on this machine is ever told the outcome. */
function isLoopback(address: string): boolean {
  if (!URL.canParse(address)) return false;
  const { protocol, hostname } = new URL(address);
  return protocol === 'http:' && ['127.0.0.1', 'localhost'].includes(hostname);
}

export function wayBack({ returnTo, nonce }: BrowserVisit): string {
  const address = new URL(returnTo);
  address.searchParams.set('rotating_token_nonce', nonce);
  return address.href;
}
