/*
 * Answers idle questions from the shared system state, turns changes of `locked` into events, and
 * keeps the running blockers in a map that feeds the desktop's list.
 */
import { EventEmitter } from 'node:events';
import { drawOnDesktop, html } from '../desktop-page/desktop.ts';
import { system, systemChanges } from './system.ts';

const operations = {
  getSystemIdleTime: () => system.idleSeconds,
  getSystemIdleState(threshold) {
    // A lock outweighs the idle time, even one of zero seconds.
    if (system.locked) return 'locked';
    return system.idleSeconds >= threshold ? 'idle' : 'active';
  },
} satisfies Partial<Electron.PowerMonitor>;

export const powerMonitor = Object.assign(new EventEmitter(), operations);

systemChanges.on('locked', () => powerMonitor.emit(system.locked ? 'lock-screen' : 'unlock-screen'));

const blockers = new Map<number, string>();
let lastBlocker = 0;

export const powerSaveBlocker: Electron.PowerSaveBlocker = {
  start(type) {
    // Counting up without reusing numbers keeps a stopped blocker's id from ever matching a later
    // one.
    lastBlocker += 1;
    blockers.set(lastBlocker, type);
    return lastBlocker;
  },
  stop: (id) => blockers.delete(id),
  isStarted: (id) => blockers.has(id),
};

drawOnDesktop('Kept awake', () => [...blockers.values()].map((type) => html`<div>${type}</div>`));
