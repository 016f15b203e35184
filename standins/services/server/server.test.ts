import { once } from 'node:events';
import { afterEach, expect, it, vi } from 'vitest';
import { network } from '../network.ts';
import { createRouter, Refusal } from './router.ts';
import { startServer } from './server.ts';

const HOST = 'chat.noriva.example';

afterEach(() => {
  vi.unstubAllEnvs();
});

it('gives a socket to its route, which may refuse the handshake', async () => {
  const router = createRouter((status) => new Response(null, { status }));
  router.socket('/rooms/{room}', (request, parameter) => {
    if (!request.headers.has('authorization')) throw new Refusal(401, 'unauthorized');
    return (socket) => socket.send(`Welcome to ${parameter('room')}`);
  });
  const services = [{ origins: [`https://${HOST}`], router }];
  const server = await startServer({ services, disturbanceOf: () => undefined }, 0);
  vi.stubEnv('NORIVA_SERVICES', server.origin);
  const address = `wss://${HOST}/rooms/r%C3%A9union`;

  const [, refusal] = await once(network.connect(address), 'unexpected-response');
  expect(refusal.statusCode).toBe(401);

  const socket = network.connect(address, { headers: { authorization: 'Bearer token' } });
  const [message] = await once(socket, 'message');
  expect(String(message)).toBe('Welcome to réunion');
  const closed = once(socket, 'close');
  server.unplug();
  expect((await closed)[0]).toBe(1006);
  await server.stop();
});
