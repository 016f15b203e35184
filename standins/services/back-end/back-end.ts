/**
 * The product's back end. Its routes come from the table of operations that the client is made from, so that the
 * two can't disagree. Each family of operations is served by its own module; this one sees to what they share:
 * who is asking, that account's records, and the form of answers.
 */
import type { Operation, OperationRequest } from '../../../main/account/back-end/operation.ts';
import type { Keep, Kept } from '../kept-state.ts';
import {
  createRouter,
  type Method,
  type Parameter,
  type ParameterName,
  Refusal,
  type Router,
} from '../router.ts';
import type { Person } from '../sign-in/people.ts';
import { type AccountRecords, newAccount } from './account-records.ts';
import { serveExperiments } from './experiments.ts';
import { serveSettings } from './settings.ts';
import { serveUser } from './user.ts';

export interface Call<Path extends string, Body> {
  /** The account's records, to be read and changed in place. */
  account: AccountRecords;
  person: Person;
  /** The JSON that was sent. */
  body: Body;
  query: URLSearchParams;
  parameter: Parameter<ParameterName<Path>>;
  request: Request;
}

/** Serves an operation of the client. An answer of nothing has the status 204. */
export type Serve = <Path extends string, Sent extends OperationRequest, Answer>(
  operation: Operation<Method, Path, never[], Sent, Answer>,
  answer: (call: Call<Path, Sent['body']>) => NoInfer<Answer> | Promise<NoInfer<Answer>>,
) => void;

export interface BackEnd {
  router: Router;
  /** An account's records, by the id of its person. */
  accountOf: (personId: string) => AccountRecords;
}

export interface BackEndDeps {
  accounts: Map<string, AccountRecords>;
  /** Whom a session token stands for. */
  personOf: (token: string) => Person | undefined;
  keep: Keep;
}

export function createBackEnd({ accounts, personOf, keep }: BackEndDeps): BackEnd {
  const kept = new Map<string, Kept<AccountRecords>>();
  const router = createRouter((status, detail) => Response.json({ error: detail }, { status }));

  function keptAccount(personId: string): Kept<AccountRecords> {
    const known = kept.get(personId) ?? keep(personId, accounts.get(personId) ?? newAccount());
    kept.set(personId, known);
    return known;
  }

  const serve: Serve = ({ method, path }, answer) => {
    router.route(method, path, async (request, parameter) => {
      const person = personOf(request.headers.get('authorization')?.replace(/^Bearer /, '') ?? '');
      if (!person) throw new Refusal(401, 'unauthorized');
      const { state: account, save } = keptAccount(person.id);
      const isJson = request.headers.get('content-type') === 'application/json';
      const body = isJson ? await request.json() : undefined;
      const { searchParams: query } = new URL(request.url);
      const content = await answer({ account, person, body, query, parameter, request });
      if (method !== 'GET') save();
      return content === undefined ? new Response(null, { status: 204 }) : Response.json(content);
    });
  };

  serveUser(serve);
  serveSettings(serve);
  serveExperiments(serve);

  return { router, accountOf: (personId) => keptAccount(personId).state };
}
