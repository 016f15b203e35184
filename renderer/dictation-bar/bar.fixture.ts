/** The page's own state before a core whose every word a test chooses. */
import { vi } from 'vitest';
import { createHandClock } from '../../main/base/fixtures/hand-clock.fixture.ts';
import type { BarBridge, BarConfig, BarEvents, BarRequests } from '../../main/dictation/bar/bar-bridge.ts';
import type { DictationPermissions } from '../../main/dictation/dictation-permissions.ts';
import type { RingSettings } from '../../main/dictation/ring-settings.ts';
import { settle } from '../kit/page.fixture.ts';
import { createBar } from './bar.ts';

/**
 * A settled bar with nothing in its way; a test spreads its own differences over it.
 */
export const CONFIG: BarConfig = {
  dock: 'right',
  blocked: null,
  hidden: false,
  visibility: 'always',
  meetingNotes: true,
  meetingLive: false,
  toggleKey: 'right ⌥',
  holdKey: 'fn',
  ringAutoSend: false,
  ringAutoSendSupported: false,
  ringSetup: { connected: false, dismissed: false },
};

export const ALLOWED: DictationPermissions = {
  microphone: 'granted',
  accessibility: 'granted',
  inputMonitoring: 'denied',
};

export const RING: RingSettings = {
  supported: true,
  enabled: false,
  deviceId: null,
  status: 'disconnected',
  devices: [],
  scanSequence: 0,
  attempts: 0,
};

/**
 * The arguments that an event's listener is called with, read off the method that subscribes it.
 */
type PayloadOf<Name extends keyof BarEvents> = Parameters<Parameters<BarEvents[Name]>[0]>;

/** A request without an answer never settles. */
export function startBar(answers: Partial<BarRequests> = {}) {
  const clock = createHandClock();
  const listeners = new Set<{ name: string; listener: (...payload: unknown[]) => void }>();
  const asked = vi.fn<(name: string, input: unknown) => void>();
  // Stands in for every method of the bridge by its name alone: one that starts with "on"
  // subscribes a listener, and any other is a request, noted in asked before it is answered.
  const bridge = new Proxy({} as BarBridge, {
    get: (_bridge, name: keyof BarRequests) => (input: never) => {
      if (!name.startsWith('on')) {
        asked(name, input);
        return answers[name]?.(input) ?? new Promise(() => {});
      }
      // A new object for each subscription, so that a listener added twice is called twice, and
      // unsubscribing removes just its own entry.
      const entry = { name, listener: input };
      listeners.add(entry);
      return () => listeners.delete(entry);
    },
  });

  return {
    ...createBar(bridge, clock.schedule),
    clock,
    // What a request was called with, in the order of the calls, whether or not it was answered.
    inputsOf: (request: keyof BarBridge) =>
      asked.mock.calls.filter(([name]) => name === request).map(([, input]) => input),
    tell<Name extends keyof BarEvents>(event: Name, ...payload: PayloadOf<Name>) {
      // Goes over a copy, so that a listener added while the event is being told doesn't hear that
      // same event. The listeners run before tell returns, and only the settling is waited for.
      for (const { name, listener } of [...listeners]) if (name === event) listener(...payload);
      return settle();
    },
  };
}
