import WebSocket, { type ClientOptions } from 'ws';

/** The application's way to the outside. Services are handed these and open no connection of their own. */
export interface Network {
  fetch: typeof fetch;
  connect: (url: string, options?: ClientOptions) => WebSocket;
}

export const network: Network = {
  fetch: (input, init) => fetch(input, init),
  connect: (url, options) => new WebSocket(url, options),
};
