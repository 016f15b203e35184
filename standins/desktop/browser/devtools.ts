/**
 * Chromium's remote control, spoken over a pipe. It answers sooner than a socket, and the browser ends when the
 * pipe does: no window outlives the application, however that comes to its end.
 */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { CDPSession } from 'playwright-core';

/** One conversation: with the browser itself or with one of its pages. */
export type DevTools = CDPSession;

export interface Remote {
  browser: DevTools;
  attach: (targetId: string) => Promise<DevTools>;
}

/** What an answer or an event holds follows from its method, which only the sender or listener knows. */
interface Message {
  id?: number;
  sessionId?: string;
  method: string;
  params: never;
  result: never;
  error?: { message: string };
}

export function connectDevTools(commands: Writable, answers: Readable): Remote {
  const sessions = new Map<string | undefined, EventEmitter>();
  const waiting = new Map<number, (answer: Message) => void>();
  let lastId = 0;

  function open(sessionId?: string): DevTools & Pick<EventEmitter, 'emit'> {
    const send: DevTools['send'] = (method, params) =>
      new Promise((resolve, reject) => {
        const id = ++lastId;
        waiting.set(id, ({ error, result }) => {
          if (error) reject(new Error(`${method}: ${error.message}`));
          else resolve(result);
        });
        commands.write(`${JSON.stringify({ id, sessionId, method, params })}\0`);
      });
    const detach = async () => {
      await browser.send('Target.detachFromTarget', { sessionId });
    };
    const session = Object.assign(new EventEmitter(), { send, detach });
    sessions.set(sessionId, session);
    return session;
  }

  // A browser that has ended takes no commands, and whoever started it hears of that end by itself.
  commands.on('error', () => {});

  const browser = open();
  const pages = new Map<string, Pick<EventEmitter, 'emit'>>();
  browser.on('Target.detachedFromTarget', ({ sessionId }) => {
    sessions.get(sessionId)?.emit('close');
    sessions.delete(sessionId);
  });
  // What only the browser knows of a page is news for the page's own conversation as well.
  browser.on('Target.targetInfoChanged', (news) => {
    pages.get(news.targetInfo.targetId)?.emit('Target.targetInfoChanged', news);
  });
  browser.on('Target.targetCreated', (news) => {
    pages.get(news.targetInfo.openerId ?? '')?.emit('Target.targetCreated', news);
  });

  readMessages(answers, (message) => {
    if (message.id === undefined) {
      sessions.get(message.sessionId)?.emit(message.method, message.params);
      return;
    }
    waiting.get(message.id)?.(message);
    waiting.delete(message.id);
  });

  return {
    browser,
    async attach(targetId) {
      const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true });
      const page = open(sessionId);
      pages.set(targetId, page);
      page.once('close', () => pages.delete(targetId));
      return page;
    },
  };
}

/** Messages end in a zero byte; a large one comes in many pieces. */
function readMessages(stream: Readable, take: (message: Message) => void): void {
  let pieces: Buffer[] = [];
  stream.on('data', (chunk: Buffer) => {
    let start = 0;
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      const message = Buffer.concat([...pieces, chunk.subarray(start, end)]);
      pieces = [];
      start = end + 1;
      take(JSON.parse(message.toString()));
    }
    if (start < chunk.length) pieces.push(chunk.subarray(start));
  });
}

const GONE = /not found|closed|not attached|detached|destroyed|Invalid InterceptionId/i;

/** For a command whose answer nobody waits for. A page or request that has gone meanwhile doesn't need it any more. */
export function inPassing(command: Promise<unknown> | undefined): void {
  command?.catch((failure) => {
    if (!GONE.test(String(failure))) console.error('[desktop]', failure);
  });
}
