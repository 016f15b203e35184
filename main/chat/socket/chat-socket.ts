/**
 * Keeps one connection to the back end while somebody is signed in. It knows nothing of messages: it dials for
 * whoever asks, dials again after a loss, and sees to it that no connection outlives the sign-in it was made for.
 */
import type { Schedule, Scheduled } from '../../base/schedule.ts';
import { type ChatConnection, createChatConnection, type Wire } from './chat-connection.ts';
import { socketAddress } from './client-frames.ts';

const RECONNECT_BASE_MS = 1_000;
const RECONNECT_MAX_MS = 60_000;
/** Keeps all the clients of a back end that went down from coming back in the same moment. */
const JITTER = 0.2;

export interface ChatSocketDeps {
  apiUrl: string;
  getSessionToken: () => Promise<string>;
  clientId: () => Promise<string>;
  connect: (url: string, token: string) => Wire;
  generation: () => number;
  schedule: Schedule;
  random: () => number;
}

export interface SocketListener {
  receive: (text: string, connection: ChatConnection) => void;
  connected: (generation: number) => void;
  dropped: () => void;
  /** What to do if the socket can't be opened again at once; nothing when nobody waits for an answer. */
  interrupted: (generation: number) => (() => void) | undefined;
}

export interface ChatSocket {
  start: () => void;
  close: () => void;
  /** Everybody who asks during one dial shares it. */
  open: () => Promise<ChatConnection>;
  /** The connection that a frame can be written to at this moment. */
  current: () => ChatConnection | undefined;
}

export function createChatSocket(deps: ChatSocketDeps, listener: SocketListener): ChatSocket {
  const { generation, schedule } = deps;
  let connection: ChatConnection | undefined;
  let opening: { generation: number; ticket: symbol; result: Promise<ChatConnection> } | undefined;
  let keepOpen = false;
  let redialTimer: Scheduled | undefined;

  function current(): ChatConnection | undefined {
    return !opening && connection?.generation === generation() && connection.isOpen()
      ? connection
      : undefined;
  }

  function open(): Promise<ChatConnection> {
    const held = current();
    if (held) return Promise.resolve(held);
    if (opening?.generation !== generation()) {
      const ticket = Symbol();
      opening = { generation: generation(), ticket, result: dial(generation(), ticket) };
    }
    return opening.result;
  }

  async function dial(begun: number, ticket: symbol): Promise<ChatConnection> {
    const insistOnWanted = () => {
      if (opening?.ticket !== ticket || generation() !== begun) throw new Error('Signed out.');
    };
    const end = () => {
      if (opening?.ticket === ticket) opening = undefined;
    };
    // A send may find the socket closing before the socket says so. Its turns must learn of that loss too.
    const giveUp = connection && listener.interrupted(connection.generation);
    drop(connection);
    let dialled: ChatConnection | undefined;
    try {
      const [token, clientId] = await Promise.all([deps.getSessionToken(), deps.clientId()]);
      insistOnWanted();
      dialled = attach(deps.connect(socketAddress(deps.apiUrl, clientId), token), begun);
      connection = dialled;
      await dialled.open;
      insistOnWanted();
    } catch (failure) {
      end();
      drop(dialled);
      giveUp?.();
      // Whoever dialled: a schedule that runs goes on as it is, and otherwise one begins.
      if (!redialTimer) redial(begun, 0);
      throw failure;
    }
    end();
    stopRedialling();
    listener.connected(begun);
    return dialled;
  }

  function attach(socket: Wire, begun: number): ChatConnection {
    const attached = createChatConnection({
      socket,
      generation: begun,
      schedule,
      receive: (text) => listener.receive(text, attached),
      onLoss() {
        drop(attached);
        reconnect(begun);
      },
    });
    return attached;
  }

  function drop(dropped: ChatConnection | undefined): void {
    if (!dropped) return;
    dropped.drop();
    if (connection !== dropped) return;
    connection = undefined;
    listener.dropped();
  }

  function reconnect(begun: number): void {
    if (generation() !== begun) return;
    const giveUp = listener.interrupted(begun);
    if (giveUp) open().catch(giveUp);
    else redial(begun, 0);
  }

  function redial(begun: number, attempt: number): void {
    if (!keepOpen || generation() !== begun) return;
    stopRedialling();
    const delay = Math.min(RECONNECT_MAX_MS, RECONNECT_BASE_MS * 2 ** attempt) * (1 + JITTER * deps.random());
    redialTimer = schedule(() => open().catch(() => redial(begun, attempt + 1)), delay);
  }

  function stopRedialling(): void {
    redialTimer?.cancel();
    redialTimer = undefined;
  }

  return {
    open,
    current,
    start() {
      keepOpen = true;
      const begun = generation();
      open().catch(() => redial(begun, 0));
    },
    close() {
      keepOpen = false;
      stopRedialling();
      opening = undefined;
      drop(connection);
    },
  };
}
