/**
 * The product's back end. Each family of operations is served by its own module; this one sees to what they
 * share: who is asking, that account's records, and the form of answers.
 */
import { backEndOperations } from '../../../main/account/back-end/table.ts';
import type { Now } from '../../../main/base/schedule.ts';
import type { Keep, Kept } from '../server/kept-state.ts';
import { createRouter, type Method, Refusal, type Router } from '../server/router.ts';
import type { Person, WhoAsks } from '../sign-in/people.ts';
import type { Contents } from '../storage/contents.ts';
import { type AccountRecords, newAccount } from './account-records.ts';
import type { Asked, Call } from './call.ts';
import { letTimePass } from './passing-time.ts';
import { ROUTES } from './routes.ts';

export interface BackEnd {
  router: Router;
  /** An account's records, by the id of its person. */
  accountOf: (personId: string) => AccountRecords;
  /** Lets another service work on an account, as a request of its person would. */
  visit: <Result>(personId: string, work: (asked: Asked) => Result) => Result;
  /** The same for one that comes by often: the account is saved only if it has changed, and nobody is told. */
  watch: BackEnd['visit'];
  /** The listener hears whose account a request or a visit may have changed. */
  onChange: (listener: (personId: string) => void) => void;
}

export interface BackEndDeps {
  accounts: Map<string, AccountRecords>;
  people: () => readonly Person[];
  whoAsks: WhoAsks;
  contents: Contents;
  keep: Keep;
  now: Now;
}

export function createBackEnd({ accounts, people, whoAsks, contents, keep, now }: BackEndDeps): BackEnd {
  const held = new Map<string, Kept<AccountRecords>>();
  const router = createRouter((status, detail) => Response.json({ error: detail }, { status }));
  const answers = new Map(answersOf(ROUTES));

  const listeners: ((personId: string) => void)[] = [];

  function changed(personId: string): void {
    keptAccount(personId).save();
    for (const listener of listeners) listener(personId);
  }

  function watch<Result>(personId: string, work: (asked: Asked) => Result): Result {
    const person = personWithId(personId);
    if (!person) throw new Refusal(404, 'user_not_found');
    const { save, state } = keptAccount(personId);
    const before = state.changedAt;
    const result = work(open(person));
    if (state.changedAt !== before) save();
    return result;
  }

  function keptAccount(personId: string): Kept<AccountRecords> {
    const known = held.get(personId) ?? keep(personId, accounts.get(personId) ?? newAccount());
    held.set(personId, known);
    return known;
  }

  function personWithId(personId: string): Person | undefined {
    return people().find(({ id }) => id === personId);
  }

  function open(person: Person): Asked {
    const { state: account } = keptAccount(person.id);
    const asked = {
      account,
      person,
      contents,
      now: now(),
      stamp() {
        const time = Math.max(now(), Date.parse(account.changedAt) + 1);
        account.changedAt = new Date(time).toISOString();
        return account.changedAt;
      },
    };
    letTimePass(asked);
    return asked;
  }

  async function answerTo(request: Request, path: object, answer: AnyAnswer): Promise<Response> {
    const person = whoAsks(request);
    if (!person) throw new Refusal(401, 'unauthorized');
    const { state } = keptAccount(person.id);
    const before = state.changedAt;
    const others: Person[] = [];

    const isJson = request.headers.get('content-type') === 'application/json';
    const content = await answer({
      ...open(person),
      request,
      path,
      query: Object.fromEntries(new URL(request.url).searchParams),
      body: isJson ? await request.json() : undefined,
      people: people(),
      accountOf(personId) {
        const other = personWithId(personId);
        if (other) others.push(other);
        return other && open(other);
      },
    });

    if (request.method !== 'GET' || state.changedAt !== before) changed(person.id);
    for (const { id } of others) changed(id);
    if (content instanceof Response) return content;
    return content === undefined ? new Response(null, { status: 204 }) : Response.json(content);
  }

  for (const operation of Object.values(backEndOperations)) {
    const { method }: { method: Method } = operation;
    const path: string = operation.path;
    const answer = answers.get(`${method} ${path}`);
    if (!answer || router.has(`${method} ${path}`)) continue;
    router.route(method, path, (request, parameter) => {
      const values = namesIn(path).map((name) => [name, parameter(name)]);
      return answerTo(request, Object.fromEntries(values), answer);
    });
  }

  return {
    router,
    accountOf: (personId) => keptAccount(personId).state,
    visit(personId, work) {
      const result = watch(personId, work);
      changed(personId);
      return result;
    },
    watch,
    onChange: (listener) => void listeners.push(listener),
  };
}

type AnyCall = Omit<Call<never>, 'path' | 'query' | 'body'> & { path: object; query: object; body: unknown };
type AnyAnswer = (call: AnyCall) => unknown;

/** The routes are typed one by one; here they are all served alike. */
function answersOf(routes: object): [name: string, answer: AnyAnswer][] {
  return Object.entries(routes);
}

function namesIn(path: string): string[] {
  return Array.from(path.matchAll(/\{(\w+)\}/g), ([, name = '']) => name);
}
