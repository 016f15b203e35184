/**
 * What a request of a page costs on top of the platform's own: the bridge object before it, the checks and the
 * switchboard behind it. The platform here is a channel between two ports that copies what crosses, as the real one
 * does; another is tried by giving `ratio` another `Platform`.
 */
import { MessageChannel } from 'node:worker_threads';
import { createBridgeObject, type PageChannels } from '../main/bridge/preload/page-bridge.ts';
import { type RequestRegistry, registerIpcHandlers } from '../main/bridge/switchboard.ts';
import type { Benchmark } from './benchmark.ts';

interface Platform {
  registry: RequestRegistry;
  page: PageChannels;
  close: () => void;
}

function messagePorts(): Platform {
  const { port1: page, port2: core } = new MessageChannel();
  const listeners = new Map<string, Parameters<RequestRegistry['handle']>[1]>();
  const waiting = new Map<number, (answer: unknown) => void>();
  const request = {
    senderFrame: { url: 'file:///page', parent: null },
    sender: { id: 1, on: () => undefined },
  };
  let sent = 0;

  core.on('message', async ({ id, channel, args }) => {
    core.postMessage({ id, answer: await listeners.get(channel)?.(request, ...args) });
  });
  page.on('message', ({ id, answer }) => {
    waiting.get(id)?.(answer);
    waiting.delete(id);
  });
  return {
    registry: { handle: (channel, listener) => listeners.set(channel, listener) },
    page: {
      invoke(channel, ...args) {
        const id = ++sent;
        page.postMessage({ id, channel, args });
        return new Promise((resolve) => waiting.set(id, resolve));
      },
      on: () => undefined,
      sendSync: () => undefined,
    },
    close: () => page.close(),
  };
}

const ID = '0b8f5c1e-7d2a-4c3b-9e6f-1a2b3c4d5e6f';
const ROUNDS = 15;

async function millisecondsFor(times: number, request: () => Promise<unknown>): Promise<number> {
  const begun = performance.now();
  for (let time = 0; time < times; time += 1) await request();
  return performance.now() - begun;
}

/** Round by round against the bare request, so that a busy machine slows both; the middle round counts. */
async function ratio(platform: Platform, answer: string, times: number): Promise<number> {
  const { registry, page, close } = platform;
  registry.handle('bare', () => answer);
  registerIpcHandlers(registry, {
    isTrustedSender: () => true,
    cache: { get: () => answer, put: () => undefined },
  });
  const bridge = createBridgeObject(page, []);
  const ratios: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const bare = await millisecondsFor(times, () => page.invoke('bare', ID));
    ratios.push((await millisecondsFor(times, () => bridge.cache.get(ID))) / bare);
  }
  close();
  return ratios.sort((one, other) => one - other)[Math.floor(ROUNDS / 2)] ?? Number.NaN;
}

export const benchmarks: Benchmark[] = [
  {
    name: 'times as long as the platform’s bare request: a request of a page',
    limit: 1.5,
    run: () => ratio(messagePorts(), 'yes', 2000),
  },
  {
    name: 'times as long as the platform’s bare request: a request with an answer of 1 MB',
    limit: 1.5,
    run: () => ratio(messagePorts(), 'x'.repeat(1_000_000), 100),
  },
];
