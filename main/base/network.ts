import WebSocket, { type ClientOptions } from 'ws';
import { failedConnections, firstWay, socketAgent } from './system-network.ts';

/** The application's way to the outside. Services are handed these and open no connection of their own. */
export interface Network {
  fetch: typeof fetch;
  connect: (url: string, options?: ClientOptions) => WebSocket;
}

export const network: Network = {
  async fetch(input, init) {
    await firstWay.found;
    try {
      return await fetch(input, init);
    } catch (failure) {
      failedConnections.tell(failure);
      throw failure;
    }
  },
  connect: (url, options) =>
    new WebSocket(url, { agent: socketAgent(url), ...options }).once('error', failedConnections.tell),
};
