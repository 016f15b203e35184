import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { createHandClock, type HandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { StaleSessionError } from '../sign-in/sign-in-errors.ts';
import { createQuarroApi, type QuarroApi, type QuarroApiDeps } from './back-end-client.ts';

export interface Seen {
  method: string;
  /** With its query. */
  path: string;
  headers: IncomingMessage['headers'];
  body: Buffer;
  json: unknown;
}

/** What the server does with a request: a status with its JSON, or the connection cut. */
export type Reply = [status: number, json?: unknown] | 'cut' | ((response: ServerResponse) => void);

export interface Loopback {
  url: string;
  seen: Seen[];
  /** The replies still to be given, first to last; the last one stays. */
  replies: Reply[];
  /** Forgets what was seen, and goes on with other replies. */
  answerWith: (...replies: Reply[]) => void;
  close: () => Promise<void>;
}

export async function startLoopback(): Promise<Loopback> {
  const seen: Seen[] = [];
  const replies: Reply[] = [];
  const server = createServer(async (request, response) => {
    const chunks: Buffer[] = [];
    for await (const chunk of request) chunks.push(chunk);
    const body = Buffer.concat(chunks);
    const isJson = request.headers['content-type'] === 'application/json';
    seen.push({
      method: request.method ?? '',
      path: request.url ?? '',
      headers: request.headers,
      body,
      json: isJson ? JSON.parse(body.toString()) : undefined,
    });
    const reply = (replies.length > 1 ? replies.shift() : replies[0]) ?? [200, {}];
    if (reply === 'cut') response.destroy();
    else if (typeof reply === 'function') reply(response);
    else response.writeHead(reply[0]).end(reply[1] === undefined ? undefined : JSON.stringify(reply[1]));
  });
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  const address = server.address();
  if (address === null || typeof address === 'string') throw new Error('The server has no port.');
  return {
    url: `http://127.0.0.1:${address.port}`,
    seen,
    replies,
    answerWith(...next) {
      seen.length = 0;
      replies.splice(0, replies.length, ...next);
    },
    close: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        server.closeAllConnections();
      }),
  };
}

export interface SignedInApi {
  api: QuarroApi;
  clock: HandClock;
  /** Ends the sign-in under which requests were begun. */
  signOut: () => void;
}

/** A client whose tokens count up: "token-1", and "token-2" once the first was refused. */
export function signedInApi(url: string, deps?: Pick<QuarroApiDeps, 'writes'>): SignedInApi {
  const clock = createHandClock();
  let generation = 7;
  let token = 1;
  const api = createQuarroApi({
    apiUrl: url,
    deviceApiUrl: `${url}/ostrel/api/`,
    generation: () => generation,
    getSessionToken: async (options) => {
      if (options?.generation !== generation) throw new StaleSessionError();
      if (options.forceRefresh) token += 1;
      return `token-${token}`;
    },
    fetch,
    schedule: clock.schedule,
    ...deps,
  });
  return {
    api,
    clock,
    signOut: () => {
      generation += 1;
    },
  };
}
