import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { createServer } from 'node:http';
import { join, resolve } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocketServer } from 'ws';
import {
  type CompanyNetwork,
  startCompanyNetwork,
} from '../../standins/services/company-network/company-network.ts';
import type { Outcome, Task } from './system-network.fixture.ts';
import { recordOf } from './values/stored-values.ts';

/** Names that only the company's proxy knows. */
const API = 'https://api.noriva.example/';
const SOCKET = 'wss://api.noriva.example/';
/** Nobody listens there. */
const GONE = '127.0.0.1:9';

/** Far enough away for a proxy nearby to answer first. */
const services = createServer(({ method }, answer) => {
  setTimeout(() => answer.end('Hello'), method === 'HEAD' ? 100 : 0);
}).on('connect', (_request, socket) => socket.end('HTTP/1.1 405 Method Not Allowed\r\n\r\n'));
new WebSocketServer({ server: services });
let port: unknown;
let company: CompanyNetwork;
let core: ChildProcess;

beforeAll(async () => {
  const { newerNode } = await import(resolve('scripts/newer-node.mjs'));
  await once(services.listen(0), 'listening');
  port = recordOf(services.address()).port;
  company = await startCompanyNetwork(`http://127.0.0.1:${port}`);
  core = fork(join(import.meta.dirname, 'system-network.fixture.ts'), {
    execPath: await newerNode(),
    env: { ...process.env, ...company.environment },
  });
});
afterAll(() => {
  core.kill();
  company.stop();
  services.close();
});

async function tell(task: Task): Promise<Outcome> {
  core.send(task);
  const [outcome] = await once(core, 'message');
  return outcome;
}

const tryThem = async (...addresses: string[]) => (await tell({ addresses })).came;
/** As a name server says it, or a machine that has none. */
const UNKNOWN_NAME = expect.stringMatching(/^(ENOTFOUND|EAI_AGAIN)$/);

test('what no proxy led to, or nobody vouched for, is reached at a later try', async () => {
  const addresses = Array.from({ length: 20 }, () => API);
  const first = await tell({ waysOut: `PROXY ${company.proxy}; DIRECT`, addresses });
  expect(first.came).toEqual(addresses.map(() => UNKNOWN_NAME));
  expect(first.asked.way).toBeLessThanOrEqual(2);
  await expect.poll(() => tryThem(API, SOCKET)).toEqual(['reached', 'reached']);
  // The first reader broke off, and the second was the last, however many connections failed.
  if (process.platform === 'linux') expect((await tell({})).asked.certificates).toBe(2);
});

test('the way is the first of the system’s that leads out, and what is on this computer needs none', async () => {
  const local = ['localhost', '127.0.0.1', '[::1]'].map((host) => `http://${host}:${port}/`);
  for (const [waysOut, outcome] of [
    [`PROXY ${GONE}; DIRECT`, UNKNOWN_NAME],
    [`SOCKS ${GONE}; PROXY ${company.proxy}`, 'reached'],
    [`PROXY ${GONE}`, 'ECONNREFUSED'],
    [`PROXY ${GONE}; PROXY ${company.proxy}; DIRECT`, 'reached'],
    ['DIRECT', UNKNOWN_NAME],
  ]) {
    await tell({ waysOut, wake: true });
    await expect.poll(() => tryThem(API, SOCKET), { message: waysOut }).toEqual([outcome, outcome]);
    expect((await tryThem(...local)).slice(0, 2)).toEqual(['reached', 'reached']);
  }
  expect(new Set(company.visited)).toEqual(new Set(['api.noriva.example:443']));
});

/** The system's answer comes after all that is tried here. */
test('a start takes the proxy of the last run at once, and none where the back end answers without it', async () => {
  const proxy = `http://${company.proxy}`;
  await tell({ waysOut: `PROXY ${company.proxy}`, wake: true });
  await expect.poll(async () => (await tell({})).kept).toBe(proxy);
  await tell({ waysOut: 'DIRECT', wake: true });
  await expect.poll(() => tryThem(API)).toEqual([UNKNOWN_NAME]);
  expect((await tell({ start: [proxy, API], addresses: [API] })).came).toEqual(['reached']);

  // Elsewhere, the proxy takes no part in it.
  const here = `http://localhost:${port}/`;
  await expect.poll(() => tryThem(API)).toEqual([UNKNOWN_NAME]);
  company.visited.length = 0;
  // Nor does another program that has its port by now, or what somebody wrote into the settings by hand.
  for (const last of [`http://${GONE}`, `http://127.0.0.1:${port}`, `proxy://127.0.0.1:${port}`, 'proxy'])
    expect((await tell({ start: [last, here], addresses: [API] })).came).toEqual([UNKNOWN_NAME]);
});
