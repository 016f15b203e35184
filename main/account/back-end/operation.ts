/**
 * How the operations of the back end are written down: one row for each, with its method, its path, what it
 * sends and what it gives back. The client's functions are made from these rows, and a server that speaks the
 * same protocol takes its routes and their types from them, so the two can't disagree.
 */
import type { Method, RequestOptions, Requests } from './requests.ts';

/** The names in braces of a path such as "/sessions/{sessionId}/share". */
type PathNames<Path extends string> = Path extends `${string}{${infer Name}}${infer Rest}`
  ? Name | PathNames<Rest>
  : never;

/** What goes into the braces of a path, by name. */
export type PathArguments<Path extends string> = { readonly [Name in PathNames<Path>]: string };

/** What one request of an operation sends. */
export interface OperationRequest extends RequestOptions {
  path?: object;
}

type RequestTo<Path extends string> = OperationRequest &
  ([PathNames<Path>] extends [never] ? { path?: undefined } : { path: PathArguments<Path> });

export interface Operation<
  Verb extends Method = Method,
  Path extends string = string,
  Args extends unknown[] = never[],
  Sent extends OperationRequest = OperationRequest,
  Answer = never,
  Result = unknown,
> {
  readonly method: Verb;
  readonly path: Path;
  readonly request: (...args: Args) => Sent;
  /** What the caller gets of an answer. */
  readonly result: (answer: Answer) => Result;
  /** Makes a result of a failure that means something, such as a 404 for "there is none", and throws every other. */
  readonly otherwise?: (failure: unknown) => Result;
}

function operation<Verb extends Method>(method: Verb) {
  return <Path extends string, Args extends unknown[], Sent extends RequestTo<Path>, Answer, Result>(
    path: Path,
    request: (...args: Args) => Sent,
    result: (answer: Answer) => Result,
    otherwise?: (failure: unknown) => NoInfer<Result>,
  ): Operation<Verb, Path, Args, Sent, Answer, Result> => ({ method, path, request, result, otherwise });
}

export const get = operation('GET');
export const post = operation('POST');
export const put = operation('PUT');
export const patch = operation('PATCH');
export const del = operation('DELETE');

/** For operations that give back the whole answer: `whole<Answer>`. */
export function whole<Answer>(answer: Answer): Answer {
  return answer;
}

/** For operations whose answer nobody reads. */
export function nothing(_answer: unknown): void {}

type Given<Fields> = { [Name in keyof Fields]?: Exclude<Fields[Name], undefined | null | false | 0 | ''> };

/** The fields that have a value. None, false, 0 and the empty text are left out of what is sent. */
export function given<Fields extends object>(fields: Fields): Given<Fields>;
export function given(fields: Readonly<Record<string, unknown>>): object {
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => Boolean(value)));
}

/** Makes the request of an operation. */
export type Call = <Args extends unknown[], Answer, Result>(
  operation: Operation<Method, string, Args, OperationRequest, Answer, Result>,
  ...args: Args
) => Promise<Result>;

export function createCall({ request }: Requests): Call {
  return async (operation, ...args) => {
    const { path, ...options } = operation.request(...args);
    try {
      return operation.result(await request(operation.method, filled(operation.path, path), options));
    } catch (failure) {
      if (!operation.otherwise) throw failure;
      return operation.otherwise(failure);
    }
  };
}

/** The path with its arguments in place, each encoded so that none can change which path it is. */
export function filled(path: string, args: object = {}): string {
  const values = new Map<string, unknown>(Object.entries(args));
  return path.replace(/\{(\w+)\}/g, (_, name: string) => segmentOf(String(values.get(name))));
}

/** No encoding keeps an address from reading these three as a step to another place. */
function segmentOf(id: string): string {
  if (['', '.', '..'].includes(id)) throw new Error('Invalid id.');
  return encodeURIComponent(id);
}

type Operations = Readonly<Record<string, Operation>>;

/** A function for each row of a table. */
export type OperationsOf<Table> = {
  readonly [Name in keyof Table]: Table[Name] extends {
    request: (...args: infer Args) => unknown;
    result: (answer: never) => infer Result;
  }
    ? (...args: Args) => Promise<Result>
    : never;
};

export function operationsOf<Table extends Operations>(table: Table, call: Call): OperationsOf<Table>;
export function operationsOf(table: Operations, call: Call): object {
  return Object.fromEntries(
    Object.entries(table).map(([name, operation]) => [name, (...args: never[]) => call(operation, ...args)]),
  );
}
