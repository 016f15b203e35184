/**
 * What the families of operations are served with. The routes and their types come from the table that the client
 * is made from, so the two can't disagree, and an operation that nobody serves doesn't compile.
 */
import type { Route, RouteAnswer, RouteRequest } from '../../../main/account/back-end/table.ts';
import type { Person } from '../sign-in/people.ts';
import type { Contents } from '../storage/contents.ts';
import type { AccountRecords } from './account-records.ts';

/** One account at the moment of a request. */
export interface Asked {
  /** The account's records, to be read and changed in place. */
  account: AccountRecords;
  person: Person;
  /** The bytes of files, by the files' ids. */
  contents: Contents;
  /** Milliseconds. */
  now: number;
  /** The ISO time of a change. It is later than any before it, so that no mark of a reader hides a change. */
  stamp: () => string;
}

export interface Call<Where extends Route> extends Asked, RouteRequest<Where> {
  request: Request;
  /** Everybody with an account. */
  people: readonly Person[];
  /** Somebody else's account, to be changed together with this one. */
  accountOf: (personId: string) => Asked | undefined;
}

/** Who serves each route. An answer of nothing has the status 204; a response goes out as it is. */
export type Routes = {
  readonly [Where in Route]: (call: Call<Where>) => RouteAnswer<Where> | Promise<RouteAnswer<Where>>;
};
