/*
 * Runs the real supervisor on played processes and a clock that moves only when told, so that a
 * test decides what a process says, when it ends and how much time passes. What the supervisor
 * posts collects in `heard`, and what a test says travels through the process's own emitter to the
 * supervisor's listeners. `latest` is the process launched last, so a test that still needs an
 * earlier one has to keep hold of it.
 */
import { EventEmitter } from 'node:events';
import { setImmediate as settled } from 'node:timers/promises';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import type { CoreStatus } from './core-status.ts';
import type { DaemonCommand, DaemonProcess } from './daemon-protocol.ts';
import { createDesktopCore, type DesktopCoreDeps } from './desktop-core.ts';

/** A process that does nothing by itself: not even a kill ends it. */
function playedProcess(args: string[]) {
  const events = new EventEmitter();
  const played = {
    args,
    heard: [] as DaemonCommand[],
    isKilled: false,
    say: (message: unknown) => void events.emit('message', message),
    // Connected unless the caller says otherwise. That one field is enough for a readable status,
    // so `report()` alone makes a daemon count as having spoken.
    report: (status: object = {}) => played.say({ type: 'status', status: { connected: true, ...status } }),
    async exit(code: number | undefined, ...lines: string[]) {
      // The output goes first, so that it has been heard by the time the exit is handled.
      for (const line of lines) events.emit('line', line);
      events.emit('exit', code);
      await settled();
    },
  };
  const handle: DaemonProcess = {
    postMessage: (command) => void played.heard.push(command),
    kill() {
      played.isKilled = true;
    },
    onMessage: (listener) => void events.on('message', listener),
    onExit: (listener) => void events.on('exit', listener),
    onOutput: (listener) => void events.on('line', listener),
  };
  return { played, handle };
}

/** A supervisor whose processes and clock are in the caller's hands. */
export function supervising(overrides: Partial<DesktopCoreDeps> = {}) {
  const clock = createHandClock();
  const launched: ReturnType<typeof playedProcess>['played'][] = [];
  const statuses: CoreStatus[] = [];
  const core = createDesktopCore({
    launch(args) {
      const { played, handle } = playedProcess(args);
      launched.push(played);
      return handle;
    },
    paired: async () => true,
    prepare: async () => undefined,
    isQuitting: () => false,
    onSeen() {},
    external: () => ({ providers: null }),
    meeting: undefined,
    wording: { onThis: (text) => text.replace('Mac', 'PC') },
    log() {},
    schedule: clock.schedule,
    ...overrides,
  });
  // Added after the core is made: `statuses` holds the changes that were told, not the state at
  // the beginning.
  core.onStatusChange((status) => statuses.push(status));

  function latest() {
    const process = launched.at(-1);
    if (!process) throw new Error('Nothing was launched.');
    return process;
  }

  return {
    core,
    clock,
    statuses,
    latest,
    commands: () => launched.map(({ args }) => args[0]),
    // Timers that are due fire first. The wait then lets the promises that they settled run on, so
    // the caller can check the outcome at once.
    async pass(milliseconds: number) {
      clock.pass(milliseconds);
      await settled();
    },
    // Brings a daemon up to its first status and returns its process, which stays usable after a
    // one-shot has become the latest.
    async running(status?: object) {
      await core.start();
      latest().report(status);
      return latest();
    },
  };
}
