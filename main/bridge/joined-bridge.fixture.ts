/**
 * The bridge object and the switchboard joined without a platform between them. Every service behind them takes
 * whatever it is given, notes the call and answers what the test says.
 */
import { EventEmitter } from 'node:events';
import { createBridgeObject } from './preload/page-bridge.ts';
import { createSenderCheck } from './sender-check.ts';
import { type PageServices, type RequestRegistry, registerIpcHandlers } from './switchboard.ts';
import type { IpcEvent } from './tables/events.ts';

export const PAGE = 'file:///app/pages/window/index.html';

export type ServiceCall = [operation: string, ...args: unknown[]];

export interface JoinedBridgeOptions {
  frameUrl?: string;
  /** By the path of the operation: "library.search". */
  answers?: { readonly [operation: string]: (...args: never[]) => unknown };
  /** Members that the composition root didn't hand in. */
  without?: (keyof PageServices)[];
  request?: object;
}

const MEMBERS = Object.keys({
  account: true,
  activity: true,
  agents: true,
  auth: true,
  automations: true,
  cache: true,
  chat: true,
  connectorAuthorization: true,
  connectors: true,
  contacts: true,
  conversation: true,
  core: true,
  coreUsage: true,
  dictation: true,
  dictationAccountSync: true,
  experiments: true,
  files: true,
  general: true,
  htmlFrame: true,
  layout: true,
  learn: true,
  library: true,
  liveMeeting: true,
  meetingApps: true,
  meetingNotes: true,
  needsYou: true,
  openExternal: true,
  openGuide: true,
  openRingSetup: true,
  people: true,
  places: true,
  presence: true,
  productAnalytics: true,
  profile: true,
  reportProblem: true,
  suggestions: true,
  threadOrder: true,
  todoSettings: true,
  voice: true,
  weeklyLetter: true,
  whatsNew: true,
  windows: true,
} satisfies Record<keyof PageServices, true>);

export function joinBridge({ frameUrl, answers = {}, without = [], request }: JoinedBridgeOptions = {}) {
  const calls: ServiceCall[] = [];
  const listeners = new Map<string, Parameters<RequestRegistry['handle']>[1]>();

  function recorder(path: string): object {
    return new Proxy(() => undefined, {
      get: (_target, name) => recorder(`${path}.${String(name)}`),
      apply(_target, _this, args: never[]) {
        calls.push([path, ...args]);
        return answers[path]?.(...args);
      },
    });
  }

  const members = MEMBERS.filter((name) => !without.some((missing) => missing === name));
  const services: Partial<PageServices> = Object.fromEntries(members.map((name) => [name, recorder(name)]));
  registerIpcHandlers(
    { handle: (channel, listener) => listeners.set(channel, listener) },
    {
      ...services,
      isTrustedSender: createSenderCheck({ kind: 'file', path: '/app/pages/window/index.html' }),
    },
  );

  const frame = { url: frameUrl ?? `${PAGE}?window=2#/todos`, parent: null };
  const from = { senderFrame: frame, sender: { id: 3, on: () => undefined }, ...request };
  const page = Object.assign(new EventEmitter(), {
    async invoke(channel: string, ...args: unknown[]): Promise<unknown> {
      try {
        return await listeners.get(channel)?.(from, ...args);
      } catch (failure) {
        throw new Error(`Error invoking remote method '${channel}': ${failure}`);
      }
    },
    sendSync: (channel: string) => (channel.endsWith('language') ? 'fr-FR' : true),
  });
  const bridge = createBridgeObject(page, ['--noriva-hour-cycle=h12']);

  return {
    bridge,
    calls,
    send: (channel: keyof typeof IpcEvent, ...payload: unknown[]) => page.emit(channel, {}, ...payload),
  };
}

/** What a page may call by the name of its channel, with any arguments. */
export function operationAt(
  bridge: object,
  channel: string,
): (...args: readonly unknown[]) => Promise<unknown> {
  let found: unknown = bridge;
  for (const name of channel.split('.')) found = Reflect.get(Object(found), name);
  if (typeof found !== 'function') throw new Error(`No operation ${channel}.`);
  const operation = found;
  return async (...args) => operation(...args);
}
