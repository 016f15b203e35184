import { once } from 'node:events';
import { createServer } from 'node:net';

/** A redirect address on a port that nobody uses, so that tests can run beside each other. */
export async function freeRedirect(): Promise<string> {
  const server = createServer().listen(0, '127.0.0.1');
  await once(server, 'listening');
  const address = server.address();
  server.close();
  await once(server, 'close');
  if (typeof address !== 'object' || !address) throw new Error('No port is free.');
  return `http://127.0.0.1:${address.port}/callback`;
}
