/** Messages between the core and the bridge scripts of its pages. */
import { EventEmitter } from 'node:events';
import { text } from 'node:stream/consumers';
import type { WebSocket } from 'ws';
import { isUnanswered } from '../../../main/account/back-end/quarro-api-error.ts';
import type { WebContents } from '../windows/web-contents.ts';
import { type Frame, fromFrame, toFrame } from './clone.ts';
import { answerRequests, takeSockets } from './page-server.ts';

type Handler = (event: RequestEvent, ...args: unknown[]) => unknown;

/** The frame whose script sent a message. Only a page's own document has a bridge, never a frame inside it. */
interface SenderFrame {
  url: string;
  parent: null;
}

interface RequestEvent {
  sender: WebContents;
  /** None any more when the page has gone on to another document. */
  senderFrame: SenderFrame | null;
}

/** The requests that pages make of the core, on the whole or of one page alone. */
export interface IpcMain extends EventEmitter {
  handle: (channel: string, handler: Handler) => void;
  handleOnce: (channel: string, handler: Handler) => void;
  removeHandler: (channel: string) => void;
  /** Not part of Electron: how a page's request finds its handler. */
  handlerOf: (channel: string) => Handler | undefined;
}

export function createIpcMain(): IpcMain {
  const handlers = new Map<string, Handler>();

  function handle(channel: string, handler: Handler): void {
    if (handlers.has(channel)) {
      throw new Error(`Attempted to register a second handler for '${channel}'`);
    }
    handlers.set(channel, handler);
  }

  return Object.assign(new EventEmitter().setMaxListeners(0), {
    handle,
    handleOnce(channel: string, handler: Handler) {
      handle(channel, (event, ...args) => {
        handlers.delete(channel);
        return handler(event, ...args);
      });
    },
    removeHandler: (channel: string) => void handlers.delete(channel),
    handlerOf: (channel: string) => handlers.get(channel),
  });
}

export const ipcMain = createIpcMain();

/** The core's way to the bridge script of one page. Each document of the page connects anew. */
export interface PageLine {
  /** Whether a bridge script listens now. */
  isOpen: () => boolean;
  send: (channel: string, args: unknown[]) => void;
}

interface Listening {
  contents: WebContents;
  connect: (socket: WebSocket) => void;
}

const listening = new Map<number, Listening>();

export function openPageLine(contents: WebContents): PageLine {
  const { id } = contents;
  let document: WebSocket | undefined;
  /** For a document that is on its way. Before a page loads, what is sent reaches nobody, as in Electron. */
  let held: Frame[] | undefined;

  contents.on('did-start-navigation', ({ isMainFrame, isSameDocument }) => {
    if (isMainFrame && !isSameDocument) held = [];
  });
  listening.set(id, {
    contents,
    connect(socket) {
      document = socket;
      for (const frame of held ?? []) socket.send(frame);
      held = undefined;
      socket.once('close', () => {
        if (document === socket) document = undefined;
      });
    },
  });
  contents.once('destroyed', () => {
    listening.delete(id);
    document?.terminate();
  });

  return {
    isOpen: () => document !== undefined,
    send(channel, args) {
      const frame = toFrame(['event', channel, args]);
      if (document) document.send(frame);
      else held?.push(frame);
    },
  };
}

/** A document names itself when it connects: "/7?file:///…/index.html". */
function senderOf(path: string): (Listening & { frame: SenderFrame }) | undefined {
  const [, id, url = ''] = /^\/(\d+)\?(.*)$/.exec(path) ?? [];
  const page = listening.get(Number(id));
  return page && { ...page, frame: { url: decodeURIComponent(url), parent: null } };
}

takeSockets('bridge', (socket, path) => {
  const sender = senderOf(path);
  if (!sender) {
    socket.close();
    return;
  }
  const { contents, frame, connect } = sender;
  connect(socket);
  const event = {
    sender: contents,
    get senderFrame() {
      return socket.readyState === socket.OPEN ? frame : null;
    },
  };
  socket.on('message', async (message: Buffer, isBinary) => {
    const [channel, args, id] = messageOf(isBinary ? Uint8Array.from(message) : message.toString());
    if (id === undefined) announce(contents, channel, event, args);
    else
      await answer(contents, channel, event, args, (kind, value) => socket.send(toFrame([kind, id, value])));
  });
});

function messageOf(frame: Frame): [channel: string, args: unknown[], id: unknown] {
  const [channel, args, id] = fromFrame(frame);
  return [String(channel), Array.isArray(args) ? args : [], id];
}

function announce(contents: WebContents, channel: string, event: RequestEvent, args: unknown[]): boolean {
  const heard = [contents.ipc, ipcMain].map((ipc) => ipc.emit(channel, event, ...args));
  return heard.includes(true);
}

/** What needs no waiting goes out at once, as in Electron: news of what the next message changes comes after it. */
async function answer(
  contents: WebContents,
  channel: string,
  event: RequestEvent,
  args: unknown[],
  send: (kind: 'answer' | 'failure', value: unknown) => void,
): Promise<void> {
  try {
    const handler = contents.ipc.handlerOf(channel) ?? ipcMain.handlerOf(channel);
    if (!handler) throw new Error(`No handler registered for '${channel}'`);
    const value = handler(event, ...args);
    send('answer', value instanceof Promise ? await value : value);
  } catch (failure) {
    // Without a network most requests fail, and no line of the code is to blame.
    if (isUnanswered(failure) || isUnanswered(Object(failure).cause)) {
      console.error(`Without a network: '${channel}' got no answer.`);
    } else console.error(`Error occurred in handler for '${channel}':`, failure);
    send('failure', String(failure));
  }
}

/** A bridge script that waits for its answer: whoever listens sets it as the event's `returnValue`. */
answerRequests('ask', async (request, response, path) => {
  const sender = senderOf(path);
  if (!sender) {
    response.writeHead(404).end();
    return;
  }
  const [channel, args] = messageOf(await text(request));
  const reply = (value: unknown) => {
    if (!response.writableEnded) response.setHeader('access-control-allow-origin', '*').end(toFrame([value]));
  };
  const { contents, frame } = sender;
  const event = Object.defineProperty({ sender: contents, senderFrame: frame }, 'returnValue', {
    set: reply,
  });
  if (!announce(contents, channel, event, args)) reply(undefined);
});
