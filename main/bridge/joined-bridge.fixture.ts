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
  /** Of those that may be absent. */
  without?: ('coreUsage' | 'openRingSetup')[];
  request?: object;
}

const MEMBERS = Object.keys({
  account: true,
  activity: true,
  agents: true,
  auth: true,
  automations: true,
  cache: true,
  drafts: true,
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
  setTimeZone: true,
  suggestions: true,
  threadOrder: true,
  todoSettings: true,
  voice: true,
  weeklyLetter: true,
  whatsNew: true,
  windows: true,
} satisfies Record<keyof PageServices, true>);

/** Every service that a page may reach, each of whose operations is this one function. */
export function anyServices(call: (operation: string, args: never[]) => unknown): PageServices {
  const member = (path: string): object =>
    new Proxy(() => undefined, {
      get: (_target, name) => member(`${path}.${String(name)}`),
      apply: (_target, _this, args: never[]) => call(path, args),
    });
  return Object.assign(Object.create(null), ...MEMBERS.map((name) => ({ [name]: member(name) })));
}

export function joinBridge({ frameUrl, answers = {}, without = [], request }: JoinedBridgeOptions = {}) {
  const calls: ServiceCall[] = [];
  const listeners = new Map<string, Parameters<RequestRegistry['handle']>[1]>();

  const services = anyServices((operation, args) => {
    calls.push([operation, ...args]);
    return answers[operation]?.(...args);
  });
  for (const name of without) delete services[name];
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
