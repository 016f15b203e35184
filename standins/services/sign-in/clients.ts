/**
 * The installations that sign in. Each holds a client token that every answer exchanges for a new one. The old
 * one is refused, but not at once: requests that were sent together carried the same token.
 */
import { randomUUID } from 'node:crypto';
import type { Now } from '../../../main/base/schedule.ts';
import { Refusal } from '../server/router.ts';
import type { SignInAttempt } from './sign-in-attempt.ts';
import type { SignUp } from './sign-up.ts';

const RACE_ALLOWANCE_MS = 10_000;

interface ClientToken {
  text: string;
  exchangedAt?: number;
}

export interface Session {
  id: string;
  personId: string;
}

export interface Client {
  tokens: ClientToken[];
  sessions: Session[];
  signIn?: SignInAttempt;
  signUp?: SignUp;
}

export interface Clients {
  /** The client that sent a request, or a refusal. */
  of: (request: Request) => Client;
  /** The same, or a new client when the request names none. */
  ofOrNew: (request: Request) => Client;
  /** The client's next token, in exchange for the one that its request carried. */
  exchange: (client: Client, request: Request) => string;
}

export function createClients(records: { clients: Client[] }, now: Now): Clients {
  function isGood({ exchangedAt }: ClientToken): boolean {
    return exchangedAt === undefined || now() - exchangedAt < RACE_ALLOWANCE_MS;
  }

  function clientOf(request: Request): Client {
    const carried = carriedToken(request);
    const client = records.clients.find(({ tokens }) =>
      tokens.some((token) => token.text === carried && isGood(token)),
    );
    if (!client) throw new Refusal(401, 'authentication_invalid');
    return client;
  }

  return {
    of: clientOf,
    ofOrNew: (request) => (carriedToken(request) ? clientOf(request) : { tokens: [], sessions: [] }),
    exchange(client, request) {
      if (!records.clients.includes(client)) records.clients.push(client);
      const carried = client.tokens.find(({ text }) => text === carriedToken(request));
      if (carried) carried.exchangedAt ??= now();
      const text = `client_${randomUUID()}`;
      client.tokens = [...client.tokens.filter(isGood), { text }];
      return text;
    },
  };
}

/** The token stands alone in its header, without a scheme. */
function carriedToken(request: Request): string | null {
  return request.headers.get('authorization');
}

export function startSession(client: Client, personId: string): string {
  const id = `session_${randomUUID()}`;
  client.sessions.push({ id, personId });
  return id;
}

export function sessionOf(client: Client, id: string | null): Session {
  const session = client.sessions.find((each) => each.id === id);
  if (!session) throw new Refusal(404, 'resource_not_found');
  return session;
}
