import { once } from 'node:events';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { applicationAddress, standInAddress } from './addresses.ts';
import { network, plugIn } from './network.ts';
import { type Services, startServices } from './services.ts';

let services: Services;

beforeEach(async () => {
  services = await startServices();
  vi.stubEnv('NORIVA_SERVICES', services.origin);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

afterEach(async () => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
  await services.stop();
});

it.each([
  [
    'https://api.dev.noriva.example/users?a=b%20c#d',
    'http://127.0.0.1:9/api.dev.noriva.example/users?a=b%20c#d',
  ],
  ['https://noriva.example/v1/me', 'http://127.0.0.1:9/noriva.example/v1/me'],
  ['wss://api.noriva.example/im/connect', 'ws://127.0.0.1:9/api.noriva.example/im/connect'],
])('leads %s to loopback and back', (address, loopback) => {
  expect(standInAddress(address, 'http://127.0.0.1:9')).toBe(loopback);
  expect(applicationAddress(loopback)?.href).toBe(address.replace('wss:', 'https:'));
});

it.each([
  'http://api.noriva.example/users',
  'https://noriva.example.org/',
  'https://notnoriva.example/',
  'microsoft-edge:https://noriva.example/',
])('leaves %s alone', (address) => {
  expect(standInAddress(address, 'http://127.0.0.1:9')).toBe(address);
});

it('carries a whole request to the service that its host names', async () => {
  const request = new Request('https://api.dev.noriva.example/users', {
    method: 'POST',
    headers: { authorization: 'Bearer nobody' },
    body: '{}',
  });
  expect((await network.fetch(request)).status).toBe(401);
  expect((await network.fetch(new URL('https://api.elsewhere.noriva.example/users'))).status).toBe(404);

  expect(services.received.map(({ method, url }) => `${method} ${url}`)).toEqual([
    'POST https://api.dev.noriva.example/users',
    'GET https://api.elsewhere.noriva.example/users',
  ]);
  expect(services.received[0]?.headers.get('authorization')).toBe('Bearer nobody');
});

it('refuses a socket that no service takes', async () => {
  const socket = network.connect('wss://api.dev.noriva.example/nowhere');
  const status = await new Promise((resolve) => {
    socket.on('unexpected-response', (_request, response) => resolve(response.statusCode));
  });
  expect(status).toBe(404);
  socket.once('error', () => {}).terminate();
});

it('fails like a missing network until it is plugged in again', async () => {
  const ask = () => network.fetch('https://api.dev.noriva.example/users');
  services.unplug();
  await expect(ask()).rejects.toThrow(TypeError);
  services.plugIn();
  expect((await ask()).status).toBe(401);
});

it('takes one computer off the network and brings it back', async () => {
  const ask = () => network.fetch('https://api.dev.noriva.example/users');
  const connect = () => network.connect('wss://api.dev.noriva.example/im/connect');
  plugIn(false);
  await expect(ask()).rejects.toThrow(TypeError);
  await expect(once(connect(), 'open')).rejects.toThrow('ECONNREFUSED');
  plugIn(true);
  expect((await ask()).status).toBe(401);
});
