/**
 * The application's network in a development run: requests and sockets to its own deployments reach the
 * stand-in services that `NORIVA_SERVICES` names, all others go out unchanged. A packaged build has no such road.
 */
import WebSocket from 'ws';
import type { Network } from '../../main/base/network.ts';
import { standInAddress } from './addresses.ts';

export type { Network };

export const network: Network = {
  async fetch(input, init) {
    if (!isPluggedIn) throw new TypeError('fetch failed');
    return fetch(led(input), init);
  },
  connect(url, options) {
    const socket = new WebSocket(isPluggedIn ? standInAddress(url) : NOWHERE, options);
    open.add(socket);
    socket.once('close', () => open.delete(socket));
    return socket;
  },
};

/** Nobody listens there. */
const NOWHERE = 'ws://127.0.0.1:9';
const open = new Set<WebSocket>();
let isPluggedIn = true;

/** Takes this computer off the network, or brings it back. Its services go on for everyone else. */
export function plugIn(isIn: boolean): void {
  isPluggedIn = isIn;
  if (!isIn) for (const socket of open) socket.terminate();
}

function led(input: string | URL | Request): string | Request {
  if (input instanceof Request) return new Request(standInAddress(input.url), input);
  return standInAddress(String(input));
}
