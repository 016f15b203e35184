/**
 * Lets a trace that begins here go on in the back end: its headers travel with every request and handshake to the
 * product's own services, and with none to anybody else's.
 */
import type WebSocket from 'ws';
import type { Network } from './network.ts';

/** The headers of the trace in progress; none while nothing is traced. */
export type TraceHeaders = () => Record<string, string>;

/** The headers of a request for as long as nothing traces. */
export const noTraceHeaders: TraceHeaders = () => ({});

export function withTracePropagation(
  fetch: Network['fetch'],
  origin: string,
  traceHeaders: TraceHeaders,
): Network['fetch'] {
  return (input, init) => {
    const trace = Object.entries(traceHeaders());
    const url = input instanceof Request ? input.url : String(input);
    if (trace.length === 0 || URL.parse(url)?.origin !== origin) return fetch(input, init);
    const headers = new Headers(init?.headers ?? (input instanceof Request ? input.headers : undefined));
    for (const [name, value] of trace) headers.set(name, value);
    return fetch(input, { ...init, headers });
  };
}

/** Gives what opens a socket of the back end for the account whose session token it is handed. */
export function tracedConnect(
  connect: Network['connect'],
  traceHeaders: TraceHeaders,
): (url: string, token: string) => WebSocket {
  return (url, token) => connect(url, { headers: { ...traceHeaders(), Authorization: `Bearer ${token}` } });
}
