/**
 * The application's network in a development run: requests and sockets to its own deployments reach the
 * stand-in services that `NORIVA_SERVICES` names, all others go out unchanged. A packaged build has no such road.
 */
import WebSocket from 'ws';
import type { Network } from '../../main/base/network.ts';
import { standInAddress } from './addresses.ts';

export type { Network };

export const network: Network = {
  fetch: (input, init) => fetch(led(input), init),
  connect: (url, options) => new WebSocket(standInAddress(url), options),
};

function led(input: string | URL | Request): string | Request {
  if (input instanceof Request) return new Request(standInAddress(input.url), input);
  return standInAddress(String(input));
}
