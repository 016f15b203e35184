/**
 * One http server on loopback that answers for every host of the application, as `addresses.ts` lays them out,
 * and that goes wrong on demand.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { applicationAddress } from '../addresses.ts';
import type { Disturbance } from './disturbances.ts';
import { Refusal, type RouteMatch, type Router } from './router.ts';

export interface Service {
  /** The https origins of the application that this service answers for. */
  origins: string[];
  router: Router;
}

export interface ReceivedRequest {
  method: string;
  /** The address that the application asked for. */
  url: URL;
  headers: Headers;
}

export interface ServerDeps {
  services: Service[];
  /** The disturbance that is due for a request to this route, such as "GET /users". */
  disturbanceOf: (route: string) => Disturbance | undefined;
}

export interface Server {
  origin: string;
  /** What arrived so far, oldest first. */
  received: ReceivedRequest[];
  /** Cuts every connection and takes no further one until it is plugged in again. */
  unplug: () => void;
  plugIn: () => void;
  stop: () => Promise<void>;
}

type Answer = Response | 'silence' | 'cut' | ((socket: WebSocket) => void);

export async function startServer({ services, disturbanceOf }: ServerDeps, port: number): Promise<Server> {
  const received: ReceivedRequest[] = [];
  const connections = new Set<Duplex>();
  let isPluggedIn = true;

  const sockets = new WebSocketServer({ noServer: true });
  const server = createServer((incoming, outgoing) => {
    void answerTo(incoming).then((answer) => send(answer, outgoing));
  });
  // Node would close a connection that is idle for five seconds. On a busy computer it does so while the next request
  // already waits in it unread, and that request fails. So it is left to the application to close.
  server.keepAliveTimeout = 0;
  server.on('upgrade', (incoming, connection, head) => {
    void answerTo(incoming).then((answer) => {
      if (typeof answer === 'function') sockets.handleUpgrade(incoming, connection, head, answer);
      else if (answer instanceof Response) refuseSocket(answer, connection);
      else if (answer === 'cut') connection.destroy();
    });
  });
  server.on('connection', (connection) => {
    // A reset fails the request that waits for the connection. After a mere end, `fetch` would connect anew for it.
    if (!isPluggedIn) return connection.resetAndDestroy();
    connections.add(connection);
    // The application may go away at any moment.
    connection.on('error', () => {});
    connection.on('close', () => connections.delete(connection));
  });

  async function answerTo(incoming: IncomingMessage): Promise<Answer> {
    const url = applicationAddress(incoming.url ?? '/');
    if (!url) return new Response('Not an address of the application.', { status: 404 });
    const body = await bodyOf(incoming);
    if (!incoming.complete) return 'cut';
    const request = new Request(url, { method: incoming.method, headers: headersOf(incoming), body });
    received.push({ method: request.method, url, headers: request.headers });
    const router = services.find(({ origins }) => origins.includes(url.origin))?.router;
    const match = router?.match(request.method, url.pathname);
    if (!router || !match) {
      console.warn(`[services] nothing answers ${request.method} ${url}`);
      return router?.refuse(404, { code: 'not_found' }) ?? new Response('Unknown service.', { status: 404 });
    }
    return disturbed(disturbanceOf(`${match.method} ${match.pattern}`), router, () =>
      handle(request, match, router),
    );
  }

  function cutConnections(): void {
    for (const connection of connections) connection.destroy();
  }

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject);
    server.listen(port, '127.0.0.1', resolve);
  });
  const address = server.address();

  return {
    origin: `http://127.0.0.1:${typeof address === 'object' ? address?.port : port}`,
    received,
    unplug() {
      isPluggedIn = false;
      cutConnections();
    },
    plugIn() {
      isPluggedIn = true;
    },
    stop: () =>
      new Promise((resolve) => {
        server.close(() => resolve());
        cutConnections();
      }),
  };
}

async function disturbed(
  disturbance: Disturbance | undefined,
  router: Router,
  handle: () => Promise<Answer>,
): Promise<Answer> {
  if (!disturbance) return handle();
  if (disturbance === 'silence' || disturbance === 'cut') return disturbance;
  if (disturbance === 'answer lost') {
    await handle();
    return 'cut';
  }
  if ('gateway' in disturbance) return refuseAtGateway(disturbance.gateway);
  if ('status' in disturbance) return router.refuse(disturbance.status, disturbance.detail ?? {});
  const answer = await handle();
  await disturbance.heldBy();
  return answer;
}

function refuseAtGateway(status: number): Response {
  const headers = { 'content-type': 'text/html' };
  return new Response(`<h1>${status} from the gateway</h1>`, { status, headers });
}

async function handle(request: Request, match: RouteMatch, router: Router): Promise<Answer> {
  try {
    return await match.handler(request, match.parameter);
  } catch (failure) {
    if (failure instanceof Refusal) return router.refuse(failure.status, failure.detail);
    console.error(`[services] ${match.method} ${match.pattern} failed:`, failure);
    return router.refuse(500, { code: 'internal_error' });
  }
}

/** What arrived of the body: not all of it, when the application went away meanwhile. */
async function bodyOf(incoming: IncomingMessage): Promise<Buffer<ArrayBuffer> | undefined> {
  const chunks: Buffer[] = [];
  try {
    for await (const chunk of incoming) chunks.push(chunk);
  } catch (failure) {
    if (incoming.complete) throw failure;
  }
  return chunks.length > 0 ? Buffer.concat(chunks) : undefined;
}

function headersOf(incoming: IncomingMessage): Headers {
  const headers = new Headers();
  for (const [name, values] of Object.entries(incoming.headersDistinct)) {
    for (const value of values ?? []) headers.append(name, value);
  }
  return headers;
}

async function send(answer: Answer, outgoing: ServerResponse): Promise<void> {
  if (answer === 'silence') return;
  if (!(answer instanceof Response)) {
    outgoing.destroy();
    return;
  }
  const body = Buffer.from(await answer.arrayBuffer());
  outgoing.writeHead(answer.status, Object.fromEntries(answer.headers)).end(body);
}

function refuseSocket({ status, statusText }: Response, connection: Duplex): void {
  connection.end(
    `HTTP/1.1 ${status} ${statusText || 'Refused'}\r\nConnection: close\r\nContent-Length: 0\r\n\r\n`,
  );
}
