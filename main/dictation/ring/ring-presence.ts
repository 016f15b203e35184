/**
 * A ring can be linked to one computer at a time, and should be to the one at which its wearer sits. Each computer
 * tells its agent daemon whether it wants the ring and whether somebody is there, and hears back who holds it.
 */
import type { RingHolder } from '../../agents/daemon/core-status.ts';
import { repeat } from '../../base/repeat.ts';
import type { Schedule, Scheduled } from '../../base/schedule.ts';
import { present } from '../../base/values/stored-values.ts';

export interface PresenceReport {
  enabled: boolean;
  awake: boolean;
  active: boolean;
  busy: boolean;
  /** The user asked for the ring on this computer. */
  claim?: true;
}

export interface HolderView {
  /** The daemon has answered. */
  known: boolean;
  you: boolean;
  name?: string;
}

export interface RingPresenceDeps {
  idleSeconds: () => number;
  send: (report: PresenceReport) => void;
  changed: (view: HolderView) => void;
  schedule: Schedule;
}

const UNKNOWN: HolderView = { known: false, you: false };
const RING_ACTIVE_SECONDS = 30;
const RING_PRESENCE_POLL_MS = 5_000;
/** A daemon that starts again shouldn't cost this computer the ring. */
const RING_HOLDER_GRACE_MS = 20_000;

export function createRingPresence({ idleSeconds, send, changed, schedule }: RingPresenceDeps) {
  let here = { enabled: false, locked: false, asleep: false, busy: false };
  let view = UNKNOWN;
  let lastSent: string | undefined;
  let poll: Scheduled | undefined;
  let grace: Scheduled | undefined;
  let disposed = false;

  function update(change: Partial<typeof here>): void {
    if (disposed) return;
    here = { ...here, ...change };
    if (here.enabled) poll ??= repeat(schedule, report, RING_PRESENCE_POLL_MS);
    else stopPolling();
    report();
  }

  function report({ claim = false } = {}): void {
    const awake = !here.locked && !here.asleep;
    const active = awake && idleSeconds() < RING_ACTIVE_SECONDS;
    const presence = { enabled: here.enabled, awake, active, busy: here.busy };
    const text = JSON.stringify(presence);
    if (disposed || (text === lastSent && !claim)) return;
    lastSent = text;
    send(claim ? { ...presence, claim } : presence);
  }

  /** Takes what the daemon says of the ring; nothing while it has no answer. */
  function daemon(answer: RingHolder | undefined): void {
    if (disposed) return;
    if (answer) show(present({ known: true, you: answer.you, name: answer.holder?.name }));
    else if (view.you) grace ??= schedule(() => show(UNKNOWN), RING_HOLDER_GRACE_MS);
    else show(UNKNOWN);
  }

  function show(next: HolderView): void {
    grace?.cancel();
    grace = undefined;
    if (next.known === view.known && next.you === view.you && next.name === view.name) return;
    view = next;
    changed(view);
  }

  function stopPolling(): void {
    poll?.cancel();
    poll = undefined;
  }

  function dispose(): void {
    disposed = true;
    stopPolling();
    grace?.cancel();
  }

  return { update, claim: () => report({ claim: true }), daemon, view: () => view, dispose };
}
