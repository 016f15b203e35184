/**
 * How the bridge between pages and core is written down. Two tables name everything that may cross it:
 * `IpcInvoke` the requests and `IpcEvent` the events. The object that pages call, the core's handlers
 * and the tests' fakes all take their types from these two, so the sides cannot disagree.
 */

declare const crossing: unique symbol;

/** A request operation. At run time only the shape of its arguments is left: a page's extras aren't sent. */
export interface Request<Call extends AnyCall = AnyCall> extends RequestShape {
  readonly arguments: number;
  readonly [crossing]?: Call;
}

interface RequestShape {
  /** The last argument isn't sent at all when it says nothing. */
  readonly mayEndEarly?: true;
}

type AnyCall = (...args: never[]) => unknown;

export function request<Call extends AnyCall>(
  count: Required<Parameters<Call>>['length'],
  shape: RequestShape = {},
): Request<Call> {
  return { arguments: count, ...shape };
}

/** An event of the core, with the place in the bridge object where pages subscribe to it. */
export interface PageEvent<Path extends string = string, Payload = unknown> {
  readonly path: Path;
  readonly [crossing]?: Payload;
}

export function event<Path extends string>(path: Path): <Payload = void>() => PageEvent<Path, Payload> {
  return () => ({ path });
}

export type PayloadOf<Event> = Event extends PageEvent<string, infer Payload> ? Payload : never;

/** What pages call: each request answers later, or fails with a message. */
export type PageRequests<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends Request<infer Call>
    ? (...args: Parameters<Call>) => Promise<Awaited<ReturnType<Call>>>
    : PageRequests<Table[Name]>;
};

export type Unsubscribe = () => void;

type Subscribe<Payload> = (listener: (payload: Payload) => void) => Unsubscribe;

type At<Path extends string, Value> = Path extends `${infer Group}.${infer Rest}`
  ? { readonly [Name in Group]: At<Rest, Value> }
  : { readonly [Name in Path]: Value };

/** What is all of them at once: an intersection in place of a union. */
export type Everything<Union> = (Union extends unknown ? (each: Union) => void : never) extends (
  all: infer All,
) => void
  ? All
  : never;

/** Where pages subscribe: every event of the table at its own path. */
export type PageSubscriptions<Table> = Everything<
  {
    [Name in keyof Table]: Table[Name] extends PageEvent<infer Path, infer Payload>
      ? At<Path, Subscribe<Payload>>
      : never;
  }[keyof Table]
>;
