/**
 * The sign-in provider: codes by e-mail, Google and Apple in the browser, new accounts, session tokens and the
 * profile. It tells the back end whom a session token stands for.
 */
import type { Now } from '../../../main/base/schedule.ts';
import type { Keep } from '../server/kept-state.ts';
import { createRouter, type Router } from '../server/router.ts';
import { createSignInApi, requireNative, type SignInApi, type SignInRecords } from './api.ts';
import { addBrowserPages } from './browser-pages.ts';
import { PROVIDERS } from './browser-visit.ts';
import { createClients, sessionOf } from './clients.ts';
import type { Identity, Person, WhoAsks } from './people.ts';
import { addProfile } from './profile.ts';
import { readSessionToken, sessionToken } from './session-token.ts';
import { addSignIns } from './sign-ins.ts';
import { addSignUps } from './sign-ups.ts';

export type { SignInRecords };

export interface SignIn {
  records: SignInRecords;
  router: Router;
  /** Knows them while the token and its session last. */
  whoAsks: WhoAsks;
}

export interface SignInDeps {
  people: Person[];
  newcomers: Identity[];
  keep: Keep;
  now: Now;
}

export function createSignIn({ people, newcomers, keep, now }: SignInDeps): SignIn {
  // The values given here are the starting state. Everything below works on `records` and not on
  // the parameters, because kept state from an earlier run may take their place.
  const { state: records, save } = keep<SignInRecords>('sign-in', {
    people,
    newcomers,
    clients: [],
    askedOfNewAccounts: ['first_name', 'last_name', 'legal_accepted'],
  });
  const router = createRouter((status, detail) => Response.json({ errors: [detail] }, { status }));
  // The clients share the same `records` object: a client that is added on its first exchange is
  // thereby visible to the browser pages and to `whoAsks`.
  const api = createSignInApi({ records, clients: createClients(records, now), router, now, save });

  addEnvironment(router);
  addSignIns(api);
  addSignUps(api);
  addSessions(api);
  addProfile(api);
  addBrowserPages(api);

  return {
    records,
    router,
    // Finds the person in three steps, from token to claims, session and record. A missing header
    // becomes an empty token, and a failure at any step gives undefined, not a refusal.
    whoAsks({ headers }) {
      const claims = readSessionToken(headers.get('authorization')?.replace(/^Bearer /, '') ?? '');
      // The expiry is in seconds and the clock in milliseconds. A token made at 1,000,500 ms has
      // 1000 + 60 = 1060 as its expiry and ends at 1,060,000 ms, so it lasts 59.5 seconds.
      if (!claims || claims.exp * 1000 <= now()) return undefined;
      // The request names no client, so the sessions of all clients are searched. A removed
      // session isn't found, which ends its tokens before they expire.
      const session = records.clients.flatMap(({ sessions }) => sessions).find(({ id }) => id === claims.sid);
      return records.people.find(({ id }) => id === session?.personId);
    },
  };
}

/** What anyone may know of the provider's settings. */
function addEnvironment(router: Router): void {
  const providers = [...PROVIDERS.keys()].map((provider) => [
    `oauth_${provider}`,
    { enabled: true, authenticatable: true },
  ]);

  // Needs no client token. The links take the origin of the request, so they lead to the pages of
  // these same services whatever port they listen on.
  router.route('GET', '/v1/environment', ({ url }) => {
    const address = new URL(url);
    requireNative(address);
    return Response.json({
      user_settings: { social: Object.fromEntries(providers) },
      display_config: {
        terms_url: `${address.origin}/terms`,
        privacy_policy_url: `${address.origin}/privacy`,
      },
    });
  });
}

function addSessions({ now, route }: SignInApi): void {
  // The person comes from the session and never from the request. Each call reads the clock anew,
  // so renewing gives a full lifetime.
  route('POST', '/v1/client/sessions/{id}/tokens', ({ client, parameter }) => {
    const { id, personId } = sessionOf(client, parameter('id'));
    // Stands at the top level of the answer, not under `response` as in the other routes.
    return { object: 'token', jwt: sessionToken(personId, id, now()) };
  });

  route('POST', '/v1/client/sessions/{id}/remove', ({ client, parameter }) => {
    const { id } = sessionOf(client, parameter('id'));
    // Only this session goes. The client keeps its token and its other sessions.
    client.sessions = client.sessions.filter((session) => session.id !== id);
    return { response: { object: 'session', id, status: 'removed' } };
  });
}
