import type { WebSocket } from 'ws';

export type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE';

/** The names in braces of a path such as "/users/persons/{personId}". A last one such as "{path+}" takes all that follows. */
export type ParameterName<Pattern extends string> = string extends Pattern
  ? string
  : Pattern extends `${string}{${infer Name}}${infer Rest}`
    ? Name | ParameterName<Rest>
    : never;

/** Gives a parameter of the path, decoded. */
export type Parameter<Name extends string> = (name: Name) => string;

export type Handler<Name extends string, Answer> = (
  request: Request,
  parameter: Parameter<Name>,
) => Answer | Promise<Answer>;

/** A handshake is answered by taking the socket over, or by refusing it with a response. */
export type SocketAnswer = Response | ((socket: WebSocket) => void);

/** What a service says about a refusal: a code and whatever else it tells. */
export interface RefusalDetail {
  code?: string;
  [detail: string]: unknown;
}

/** Thrown by a handler that won't do what it was asked. */
export class Refusal extends Error {
  override name = 'Refusal';
  readonly status: number;
  readonly detail: RefusalDetail;

  constructor(status: number, code: string, detail: RefusalDetail = {}) {
    super(`${status} ${code}`);
    this.status = status;
    this.detail = { code, ...detail };
  }
}

interface Route {
  method: Method;
  pattern: string;
  handler: Handler<string, SocketAnswer>;
}

export interface RouteMatch extends Route {
  parameter: Parameter<string>;
}

export interface Router {
  route: <Pattern extends string>(
    method: Method,
    pattern: Pattern,
    handler: Handler<ParameterName<Pattern>, Response>,
  ) => void;
  socket: <Pattern extends string>(
    pattern: Pattern,
    handler: Handler<ParameterName<Pattern>, SocketAnswer>,
  ) => void;
  match: (method: string, pathname: string) => RouteMatch | undefined;
  /** Whether there is such a route, named as "GET /users". */
  has: (route: string) => boolean;
  /** A refusal in this service's own form. */
  refuse: (status: number, detail: RefusalDetail) => Response;
}

export function createRouter(refuse: Router['refuse']): Router {
  const routes: Route[] = [];

  function add(route: Route): void {
    routes.push(route);
    // A path that is spelled out is meant before one that only fits through a parameter.
    routes.sort((one, other) => parameterCount(one) - parameterCount(other));
  }

  return {
    refuse,
    route: (method, pattern, handler) => add({ method, pattern, handler }),
    socket: (pattern, handler) => add({ method: 'GET', pattern, handler }),
    has: (route) => routes.some(({ method, pattern }) => `${method} ${pattern}` === route),
    match(method, pathname) {
      const path = pathname.split('/');
      const route = routes.find((each) => each.method === method && fits(each.pattern.split('/'), path));
      return route && { ...route, parameter: (name) => parameterIn(route.pattern, path, name) };
    },
  };
}

const isParameter = (segment: string) => segment.startsWith('{');
const parameterCount = ({ pattern }: Route) => pattern.split('/').filter(isParameter).length;

function fits(segments: string[], path: string[]): boolean {
  const isOpen = segments.at(-1)?.endsWith('+}') === true;
  return (
    (isOpen ? segments.length <= path.length : segments.length === path.length) &&
    segments.every((segment, index) => (isParameter(segment) ? path[index] !== '' : path[index] === segment))
  );
}

function parameterIn(pattern: string, path: string[], name: string): string {
  const place = pattern.split('/').indexOf(`{${name}}`);
  const values = path.slice(place, name.endsWith('+') ? undefined : place + 1);
  return values.map(decodeURIComponent).join('/');
}
