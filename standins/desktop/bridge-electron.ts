/**
 * What bridge scripts import as `electron`. The window that runs the script tells it where the core listens; the
 * page's own code sees nothing of this but what the script exposes.
 */
import type { ContextBridge, IpcRenderer, WebUtils } from 'electron';
import { fromFrame, toFrame } from './pages/clone.ts';
import { LAST_WORDS } from './pages/last-words.ts';
import type { PageTools } from './pages/page-script.ts';

/** Given to the script by its window, as `process` is. */
declare const tools: PageTools;

type Listener = (event: object, ...args: unknown[]) => void;

interface Answer {
  resolve: (value: unknown) => void;
  reject: (failure: Error) => void;
  channel: string;
}

const waiting = new Map<unknown, Answer>();
let lastId = 0;

const socket = new WebSocket(tools.socket);
socket.binaryType = 'arraybuffer';
const connected = new Promise((resolve) => socket.addEventListener('open', resolve, { once: true }));

socket.addEventListener('message', ({ data }) => {
  const [kind, about, value] = fromFrame(typeof data === 'string' ? data : new Uint8Array(data));
  if (kind === 'event') ipcRenderer.hear(String(about), Array.isArray(value) ? value : []);
  else settle(about, kind === 'answer', value);
});

function settle(id: unknown, answered: boolean, value: unknown): void {
  const { resolve, reject, channel } = waiting.get(id) ?? {};
  waiting.delete(id);
  if (answered) resolve?.(value);
  else reject?.(new Error(`Error invoking remote method '${channel}': ${value}`));
}

function post(...message: [channel: string, args: unknown[], id?: number]): void {
  const frame = toFrame(message);
  if (socket.readyState === WebSocket.OPEN) socket.send(frame);
  else void connected.then(() => socket.send(frame));
}

/** Its listeners are its own: `on` taken off the object fails, as it does with any emitter. */
class Renderer implements Pick<IpcRenderer, 'invoke' | 'send' | 'sendSync'> {
  readonly #listeners = new Map<string, Listener[]>();

  on(channel: string, listener: Listener): this {
    this.#listeners.set(channel, [...this.#listenersOf(channel), listener]);
    return this;
  }

  off(channel: string, listener: Listener): this {
    const others = this.#listenersOf(channel).filter((each) => each !== listener);
    this.#listeners.set(channel, others);
    return this;
  }

  hear(channel: string, args: unknown[]): void {
    for (const listener of this.#listenersOf(channel)) listener({ sender: this }, ...args);
  }

  #listenersOf(channel: string): Listener[] {
    return this.#listeners.get(channel) ?? [];
  }

  invoke(channel: string, ...args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      lastId += 1;
      post(channel, args, lastId);
      waiting.set(lastId, { resolve, reject, channel });
    });
  }

  send(channel: string, ...args: unknown[]): void {
    post(channel, args);
  }

  sendSync(channel: string, ...args: unknown[]): unknown {
    const request = new XMLHttpRequest();
    request.open('POST', tools.ask, false);
    request.send(toFrame([channel, args]));
    return fromFrame(request.responseText)[0];
  }
}

export const ipcRenderer = new Renderer();

export const contextBridge: Pick<ContextBridge, 'exposeInMainWorld'> = {
  exposeInMainWorld(name, api) {
    Object.defineProperty(globalThis, name, { value: frozen(copied(api)), enumerable: true });
  },
};

/**
 * The page and the script share no objects: each gets copies of the other's, except functions, which reach back, and
 * what only the platform can make.
 */
function copied(value: unknown): unknown {
  if (typeof value === 'function') return (...args: unknown[]) => copied(value(...args.map(copied)));
  if (typeof value !== 'object' || value === null || value instanceof Blob) return value;
  if (Array.isArray(value)) return value.map(copied);
  if (value instanceof Error) return new Error(value.message);
  if (value instanceof Promise) return value.then(copied, (failure) => Promise.reject(copied(failure)));
  const isRecord = Object.prototype.toString.call(value) === '[object Object]';
  if (!isRecord) return structuredClone(value);
  return Object.fromEntries(Object.entries(value).map(([name, each]) => [name, copied(each)]));
}

/** A page can use what it is given and change nothing of it. */
function frozen(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  for (const each of Object.values(value)) frozen(each);
  return Object.freeze(value);
}

export const webUtils: WebUtils = { getPathForFile: tools.pathOf };

/** When the window closes. Whatever the page still had to say goes the same way, and before this. */
addEventListener('pagehide', () => setTimeout(post, 0, LAST_WORDS, []));
