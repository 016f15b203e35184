/**
 * Where pages reach the core: a server on loopback, for their bridge's messages, the files of the application's
 * own schemes and the desktop page. A secret of this run in every address keeps other programs out.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { type WebSocket, WebSocketServer } from 'ws';

type Answer = (request: IncomingMessage, response: ServerResponse, path: string) => void | Promise<void>;
type TakeSocket = (socket: WebSocket, path: string) => void;

const secret = randomBytes(16).toString('hex');
const answers = new Map<string, Answer>();
const takers = new Map<string, TakeSocket>();

/** The path after the name of what answers it begins with a slash and keeps its query. */
export function answerRequests(name: string, answer: Answer): void {
  answers.set(name, answer);
}

export function takeSockets(name: string, take: TakeSocket): void {
  takers.set(name, take);
}

const server = createServer(async (request, response) => {
  const { name, path } = addressed(request);
  try {
    const answer = answers.get(name);
    if (answer) await answer(request, response, path);
    else response.writeHead(404).end();
  } catch (failure) {
    console.error(`[desktop] a request for ${name}${path} failed:`, failure);
    response.destroy();
  }
});

const sockets = new WebSocketServer({ noServer: true, perMessageDeflate: false });
server.on('upgrade', (request, socket, head) => {
  const { name, path } = addressed(request);
  const take = takers.get(name);
  if (take) sockets.handleUpgrade(request, socket, head, (opened) => take(opened, path));
  else socket.destroy();
});

function addressed({ url = '' }: IncomingMessage): { name: string; path: string } {
  const [, key, name = '', path = ''] = /^\/(\w+)\/(\w+)(.*)$/.exec(url) ?? [];
  return key === secret ? { name, path } : { name: '', path };
}

server.listen(0, '127.0.0.1').unref();
const listening = once(server, 'listening').then(() => {
  const address = server.address();
  if (typeof address !== 'object' || !address) throw new Error('The page server has no port.');
  return `127.0.0.1:${address.port}/${secret}`;
});

/** The server's address without its scheme, to be followed by the name of what answers. */
export function pageServer(): Promise<string> {
  return listening;
}
