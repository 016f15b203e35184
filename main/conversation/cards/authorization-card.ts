import { filledText, flagOf, oneOf, present, textOf } from '../../base/values/stored-values.ts';
import type { SessionEvent } from '../events/session-event.ts';
import { requestsOf } from './ask-cards.ts';

const AUTHORIZATION_STATUSES = ['pending', 'connected', 'failed'] as const;

/**
 * The product AI asks the user to connect an app. The addresses are whatever the event holds: who opens one
 * insists on https.
 */
export interface AuthorizationCard {
  type: 'oauth';
  eventId: string;
  app: string;
  authUrl: string;
  displayName: string;
  status: (typeof AUTHORIZATION_STATUSES)[number];
  authScheme: string | null;
  connectionId: string | null;
  connectionStatus: string | null;
  logo: string | null;
  /** ISO time at which the address stops working. */
  expiresAt?: string;
  /** A new connection is to be made instead of reusing one. */
  forceNew?: true;
}

/** One card per app: the last request for it, in the place of the first. */
export function authorizationsOf(event: SessionEvent): AuthorizationCard[] {
  const cards = new Map<string, AuthorizationCard>();
  for (const request of event.id ? requestsOf(event) : []) {
    const app = filledText(request.app);
    const authUrl = textOf(request.authUrl);
    const displayName = textOf(request.displayName);
    const status = oneOf(AUTHORIZATION_STATUSES, request.status);
    if (request.type !== 'oauth' || !app || !status) continue;
    if (authUrl === undefined || displayName === undefined) continue;
    const card = present<AuthorizationCard>({
      type: 'oauth',
      eventId: event.id,
      app,
      authUrl,
      displayName,
      status,
      authScheme: textOf(request.authScheme) ?? null,
      connectionId: textOf(request.connectionId) ?? null,
      connectionStatus: textOf(request.connectionStatus) ?? null,
      logo: textOf(request.logo) ?? null,
      expiresAt: textOf(request.expiresAt),
      forceNew: flagOf(request.forceNew),
    });
    cards.set(app, card);
  }
  return [...cards.values()];
}
