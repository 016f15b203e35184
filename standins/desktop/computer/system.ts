/**
 * The computer around the application: what a person or a test sets from outside and the application reads.
 * `NORIVA_SYSTEM` holds, as JSON, what is so from the very start.
 */
import { EventEmitter } from 'node:events';
import { played } from './platform.ts';

export interface SystemState {
  /** In the person's order of preference. */
  languages: string[];
  country: string;
  /** Settings that programs may read by name, as macOS keeps them. */
  defaults: Record<string, string | number | boolean>;
  dark: boolean;
  idleSeconds: number;
  locked: boolean;
  /** Whether the system's key store can be used. */
  keyStore: boolean;
  microphone: 'granted' | 'denied' | 'not-determined';
  /** Whether the person lets the application post notifications. A Mac asks, and shows none before the answer. */
  notifications: boolean | 'not-determined';
  /** Keys that other applications hold. */
  takenShortcuts: string[];
  openedAtLogin: boolean;
  online: boolean;
  /** What the network settings answer whoever wants to connect. Null while the system still looks for them. */
  waysOut: string | null;
  /** How far the clock was set ahead of the true time. */
  clockAheadMs: number;
  /** For how long a virus scanner holds each file that is to be moved or removed. */
  filesHeldMs: number;
  /** The first is the main one. */
  displays: Electron.Rectangle[];
  pointer: Electron.Point;
}

const given: Partial<SystemState> = JSON.parse(process.env.NORIVA_SYSTEM ?? '{}');

export const system: SystemState = {
  languages: ['en-US'],
  country: 'US',
  defaults: {},
  dark: false,
  idleSeconds: 0,
  locked: false,
  keyStore: true,
  microphone: 'granted',
  notifications: true,
  takenShortcuts: [],
  openedAtLogin: false,
  online: true,
  waysOut: 'DIRECT',
  clockAheadMs: 0,
  filesHeldMs: 0,
  displays: [{ x: 0, y: 0, width: 1440, height: 900 }],
  pointer: { x: 720, y: 450 },
  ...given,
};

/** Each change is reported under the name of what changed, with what it was before. */
export const systemChanges = new EventEmitter().setMaxListeners(0);

export function changeSystem(change: Partial<SystemState>): void {
  const before = { ...system };
  Object.assign(system, change);
  for (const name of Object.keys(change)) systemChanges.emit(name, before);
}

/** What the system keeps of a display for itself: the menu bar above, or the taskbar below. */
export const SYSTEM_EDGE = played === 'darwin' ? { top: 25, bottom: 0 } : { top: 0, bottom: 40 };
