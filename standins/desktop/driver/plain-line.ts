import { once } from 'node:events';
import type { ConnectOverCDPTransport } from 'playwright-core';
import { WebSocket } from 'ws';

/**
 * The line between Playwright and the browser. Playwright's own is made for a network and compresses every message,
 * which on one machine only costs time at both ends.
 */
export async function plainLine(endpoint: string): Promise<ConnectOverCDPTransport> {
  const socket = new WebSocket(endpoint, { perMessageDeflate: false, maxPayload: 0 });
  const line: ConnectOverCDPTransport = {
    send: (message) => socket.send(JSON.stringify(message), () => {}),
    close: () => socket.terminate(),
  };
  // Each in a turn of its own: Playwright counts on what one message settles having run before the next.
  socket.on('message', (message) => setImmediate(() => line.onmessage?.(JSON.parse(String(message)))));
  socket.on('close', () => setImmediate(() => line.onclose?.()));
  await once(socket, 'open');
  // A browser that was killed breaks the line, which then closes as well.
  socket.on('error', () => {});
  return line;
}
