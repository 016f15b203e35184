/**
 * What bridge scripts import as `electron`. The window that runs the script tells it where the core listens; the
 * page's own code sees nothing of this but what the script exposes.
 */
import type { ContextBridge, IpcRenderer, WebUtils } from 'electron';
import { fromFrame, toFrame } from './clone.ts';
import type { PageTools } from './page-tools.ts';

/** Given to the script by its window, as `process` is. */
declare const tools: PageTools;

type Listener = (event: object, ...args: unknown[]) => void;

interface Answer {
  resolve: (value: unknown) => void;
  reject: (failure: Error) => void;
  channel: string;
}

const listeners = new Map<string, Listener[]>();
/**
 * Requests without an answer so far, by the number sent along with them.
 */
const waiting = new Map<unknown, Answer>();
let lastId = 0;

const socket = new WebSocket(tools.socket);
// As a blob the bytes could only be read asynchronously, but `fromFrame` needs them at once.
socket.binaryType = 'arraybuffer';
/**
 * Stays resolved after the first opening. Frames that wait for it go out in the order they were
 * posted, since callbacks of a promise run in the order they were added.
 */
const connected = new Promise((resolve) => socket.addEventListener('open', resolve, { once: true }));

socket.addEventListener('message', ({ data }) => {
  // An event brings its channel and arguments, while an answer or a failure brings the number of
  // its request and a value.
  const [kind, about, value] = fromFrame(typeof data === 'string' ? data : new Uint8Array(data));
  if (kind === 'event') hear(String(about), Array.isArray(value) ? value : []);
  else settle(about, kind === 'answer', value);
});

function hear(channel: string, args: unknown[]): void {
  // Goes through a copy, so a listener that is taken off meanwhile still hears this message.
  for (const listener of [...(listeners.get(channel) ?? [])]) listener({ sender: ipcRenderer }, ...args);
}

function settle(id: unknown, answered: boolean, value: unknown): void {
  // An unknown number leaves all three undefined, and nothing happens. Deleting the entry makes a
  // second answer to the same request just as harmless.
  const { resolve, reject, channel } = waiting.get(id) ?? {};
  waiting.delete(id);
  if (answered) resolve?.(value);
  else reject?.(new Error(`Error invoking remote method '${channel}': ${value}`));
}

function post(...message: [channel: string, args: unknown[], id?: number]): void {
  // Made at once, even if the socket isn't open yet: a value that can't cross throws at the
  // caller, and later changes to the arguments don't reach the core.
  const frame = toFrame(message);
  if (socket.readyState === WebSocket.OPEN) socket.send(frame);
  else void connected.then(() => socket.send(frame));
}

export const ipcRenderer = {
  invoke: (channel, ...args) =>
    new Promise((resolve, reject) => {
      lastId += 1;
      // If this throws, the promise is rejected and no entry stays behind in `waiting`. An answer
      // can't come before the entry is set, because messages arrive in a later task.
      post(channel, args, lastId);
      waiting.set(lastId, { resolve, reject, channel });
    }),
  send: (channel, ...args) => post(channel, args),
  sendSync(channel, ...args) {
    const request = new XMLHttpRequest();
    // `false` makes the request synchronous: the script stands still until the core replies.
    request.open('POST', tools.ask, false);
    request.send(toFrame([channel, args]));
    return fromFrame(request.responseText)[0];
  },
  on(channel: string, listener: Listener) {
    listeners.set(channel, [...(listeners.get(channel) ?? []), listener]);
    return ipcRenderer;
  },
  off(channel: string, listener: Listener) {
    // Takes away every entry of this listener, even if it was added more than once.
    listeners.set(
      channel,
      (listeners.get(channel) ?? []).filter((each) => each !== listener),
    );
    return ipcRenderer;
  },
} satisfies Pick<IpcRenderer, 'invoke' | 'send' | 'sendSync'> & Record<'on' | 'off', unknown>;

export const contextBridge: Pick<ContextBridge, 'exposeInMainWorld'> = {
  exposeInMainWorld(name, api) {
    // Without `writable` or `configurable` the page can neither replace nor delete the name.
    Object.defineProperty(globalThis, name, { value: frozen(api), enumerable: true });
  },
};

/** A page can use what it is given and change nothing of it. */
function frozen(value: unknown): unknown {
  // Functions pass as they are, so the page can call them.
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return Object.freeze(value.map(frozen));
  // Freezes a copy, so the script's own object stays changeable. Only own enumerable members are
  // carried over, not those of a prototype.
  return Object.freeze(Object.fromEntries(Object.entries(value).map(([name, each]) => [name, frozen(each)])));
}

export const webUtils: WebUtils = { getPathForFile: tools.pathOf };
