/**
 * One WebSocket from its handshake to its end. A laptop that changes networks leaves its sockets open and mute, so
 * a connection keeps asking for a sign of life, and counts as lost when nothing at all comes back.
 */
import { repeat } from '../../base/repeat.ts';
import type { Schedule, Scheduled } from '../../base/schedule.ts';
import type { ClientFrame } from './client-frames.ts';

const PING_INTERVAL_MS = 15_000;
const PONG_TIMEOUT_MS = 10_000;
const CONNECT_TIMEOUT_MS = 15_000;
const OPEN = 1;

/** What is used of a WebSocket. */
export interface Wire {
  readonly readyState: number;
  on(event: 'open' | 'error' | 'close', listener: () => void): unknown;
  on(event: 'message', listener: (message: { toString: () => string }) => void): unknown;
  send(text: string): void;
  close(code: number): void;
}

export interface ChatConnection {
  /** The sign-in under which it was dialled. */
  generation: number;
  /** Fails when the socket doesn't open. */
  open: Promise<void>;
  isOpen: () => boolean;
  /** A frame for a socket that isn't open goes nowhere. */
  send: (frame: ClientFrame) => void;
  /** Closes it. That is no loss, and nothing more is heard of it. */
  drop: () => void;
}

interface ChatConnectionDeps {
  socket: Wire;
  generation: number;
  schedule: Schedule;
  receive: (text: string) => void;
  onLoss: () => void;
}

export function createChatConnection(deps: ChatConnectionDeps): ChatConnection {
  const { socket, generation, schedule, receive, onLoss } = deps;
  let isDropped = false;
  let pongTimer: Scheduled | undefined;

  const isOpen = () => !isDropped && socket.readyState === OPEN;

  function lose(): void {
    if (!isDropped) onLoss();
  }

  function disarm(): void {
    pongTimer?.cancel();
    pongTimer = undefined;
  }

  function askForLife(): void {
    if (!isOpen()) return;
    socket.send('ping');
    pongTimer ??= schedule(lose, PONG_TIMEOUT_MS);
  }

  const open = new Promise<void>((resolve, reject) => {
    const timeout = schedule(() => reject(new Error('IM connect timed out')), CONNECT_TIMEOUT_MS);
    socket.on('open', () => {
      timeout.cancel();
      socket.on('close', lose);
      resolve();
    });
    // Stays for the socket's life: an error that nobody listens to would end the process.
    socket.on('error', () => {
      timeout.cancel();
      reject(new Error('IM connect failed'));
    });
  });
  const ping = repeat(schedule, askForLife, PING_INTERVAL_MS);
  socket.on('message', (message) => {
    disarm();
    if (!isDropped) receive(message.toString());
  });

  return {
    generation,
    open,
    isOpen,
    send(frame) {
      if (isOpen()) socket.send(JSON.stringify(frame));
    },
    drop() {
      if (isDropped) return;
      isDropped = true;
      ping.cancel();
      disarm();
      socket.close(1000);
    },
  };
}
