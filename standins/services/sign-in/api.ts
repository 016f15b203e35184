/**
 * How every request to the sign-in API is answered: only native clients are served, and each answer carries the
 * client's next token. A refusal carries none, as the application keeps the token that it sent.
 */
import type { Now } from '../../../main/base/schedule.ts';
import { type Method, type Parameter, type ParameterName, Refusal, type Router } from '../server/router.ts';
import type { Client, Clients } from './clients.ts';
import type { Identity, Person } from './people.ts';

export interface SignInRecords {
  people: Person[];
  /** Who has an account at Google and Apple, but none here yet. */
  newcomers: Identity[];
  /** The installations with their sessions. Emptied, it ends every sign-in. */
  clients: Client[];
  /** What a new account is asked for, by the API's field names. With none, an address and its code are enough. */
  askedOfNewAccounts: string[];
}

export interface Asked<Name extends string> {
  client: Client;
  request: Request;
  /** The request's address, as the application knows it. */
  address: URL;
  parameter: Parameter<Name>;
}

type ClientHandler<Name extends string> = (asked: Asked<Name>) => object | Promise<object>;

export interface SignInApi {
  records: SignInRecords;
  router: Router;
  now: Now;
  /** Serves clients that are known by their token. */
  route: <Pattern extends string>(
    method: Method,
    pattern: Pattern,
    handler: ClientHandler<ParameterName<Pattern>>,
  ) => void;
  /** Serves new clients too: where a sign-in or a sign-up begins. */
  begin: <Pattern extends string>(pattern: Pattern, handler: ClientHandler<ParameterName<Pattern>>) => void;
}

export interface SignInApiDeps {
  records: SignInRecords;
  clients: Clients;
  router: Router;
  now: Now;
  save: () => void;
}

export function createSignInApi({ records, clients, router, now, save }: SignInApiDeps): SignInApi {
  function serve<Pattern extends string>(
    method: Method,
    pattern: Pattern,
    clientOf: (request: Request) => Client,
    handler: ClientHandler<ParameterName<Pattern>>,
  ): void {
    router.route(method, pattern, async (request, parameter) => {
      const address = new URL(request.url);
      requireNative(address);
      const client = clientOf(request);
      const answer = await handler({ client, request, address, parameter });
      const token = clients.exchange(client, request);
      save();
      return Response.json(answer, { headers: { authorization: token } });
    });
  }

  return {
    records,
    router,
    now,
    route: (method, pattern, handler) => serve(method, pattern, clients.of, handler),
    begin: (pattern, handler) => serve('POST', pattern, clients.ofOrNew, handler),
  };
}

export function requireNative(address: URL): void {
  if (address.searchParams.get('_is_native') !== 'true') throw new Refusal(400, 'native_client_required');
}

export async function formOf(request: Request): Promise<URLSearchParams> {
  return new URLSearchParams(await request.text());
}
