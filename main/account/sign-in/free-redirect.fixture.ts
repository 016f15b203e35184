import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:net';

/**
 * A redirect address on a port that nobody uses, so that tests can run beside each other. It lies below those that a
 * system gives out by itself: whoever asked for any port could otherwise get this one before it is listened on.
 */
export async function freeRedirect(): Promise<string> {
  const port = randomInt(20_000, 32_000);
  const server = createServer().listen(port, '127.0.0.1');
  try {
    await once(server, 'listening');
  } catch {
    return freeRedirect();
  }
  server.close();
  await once(server, 'close');
  return `http://127.0.0.1:${port}/callback`;
}
