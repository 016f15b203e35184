/**
 * Keeps the ring that the user chose connected, for as long as this computer should have it: the ring is switched
 * on, the helper can drive it, the system is awake and no other computer of the user's holds it. Only macOS can.
 */
import type { DictationEvent, DictationEventOf } from '../helper-events.ts';
import type { RingSettings } from '../ring-settings.ts';
import { onAuthRequired, type RingAuthDeps } from './ring-auth.ts';
import { createRingLink } from './ring-link.ts';
import { createRingReports } from './ring-reports.ts';

export interface RingConnectionDeps extends RingAuthDeps {
  platform: string;
  /** A dictation is under way. */
  busy: () => boolean;
}

export interface RingConnection {
  settings: () => RingSettings;
  /** Reads the preference, and whether the ring is allowed, again. */
  sync: () => void;
  handle: (event: DictationEvent) => void;
  /** Whether it may drive a dictation. A capture that has begun may always end. */
  admits: (event: DictationEventOf<'ringPress' | 'ringCapture'>) => boolean;
  lock: (locked: boolean) => void;
  locked: () => boolean;
  holderChanged: () => void;
  /** Whether it began. A scan only serves to choose a ring: there is none while one is switched on. */
  scan: () => boolean;
  cancelScan: () => void;
  retry: () => void;
  /** Clears an unfinished dictation that keeps the ring busy. */
  discardReceipt: () => void;
  suspend: (suspended: boolean) => void;
  dispose: () => void;
}

/**
 * Decides when to connect, pause or let go. The link and the reports work on the same state
 * object, so a change made here is seen by both at once.
 */
export function createRingConnection(deps: RingConnectionDeps): RingConnection {
  const { allowed, prefs, send } = deps;
  const link = createRingLink(deps);
  const reports = createRingReports(deps, link);
  const { state, publish } = link;
  // The device at the last sync; another one counts as a new start, with a fresh budget.
  let lastDevice: string | null = null;

  function sync(): void {
    const { enabled, deviceId } = prefs();
    const wasEnabled = state.enabled;
    // Must be worked out before lastDevice and state.enabled are overwritten below.
    const isNew = !wasEnabled || deviceId !== lastDevice;
    lastDevice = deviceId;
    state.enabled = enabled && allowed();
    if (state.enabled) keepConnected(isNew);
    else if (wasEnabled || !state.scanning || !allowed()) {
      switchOff(wasEnabled);
      // The 'manual' notice is for a ring the user switched off, not for one that is no longer
      // allowed. With the ring already off, a running scan is spared this branch as long as it is
      // allowed.
      publish(wasEnabled && allowed() ? 'manual' : undefined);
    }
  }

  // A blocked or timed-out connection stays as it is unless the ring is new, so repeated syncs
  // don't restart it. A pause for Bluetooth is not ended here either, while other pauses lead to
  // an attempt.
  function keepConnected(isNew: boolean): void {
    if (isNew) link.renewBudget();
    if (state.timedOut || (!isNew && state.status === 'blocked')) {
      publish();
    } else if (!link.isUsable()) {
      link.cancelRetry();
      link.show('paused', whyUnusable());
    } else if (isNew || (state.status === 'paused' && state.reason !== 'bluetooth_off')) {
      state.discardPending = false;
      link.attempt();
    }
  }

  // Sleep comes first, as it is the reason to show even when the helper is gone too.
  function whyUnusable(): string {
    if (state.sleeping) return 'sleeping';
    return state.helperReady ? 'unsupported' : 'helper_unavailable';
  }

  // Takes the earlier value as a parameter because sync has already overwritten state.enabled. A
  // disconnect is sent if the ring was on or a scan was running.
  function switchOff(wasEnabled: boolean | undefined): void {
    link.standDown();
    if (wasEnabled || state.scanning) link.disconnect();
    state.enabled = false;
    state.scanning = false;
    link.retire();
    link.become('disconnected');
  }

  function handle(event: DictationEvent): void {
    if (event.type === 'ringStatus') reports.onStatus(event);
    else if (event.type === 'ringInfo') reports.onInfo(event);
    else if (event.type === 'ringDevices') reports.onDevices(event);
    else if (event.type === 'ringAuthRequired') void onAuthRequired(deps, link, event);
    else if (event.type === 'helper' && event.state === 'ready') onHelperReady(event.capabilities);
    else if (event.type === 'helper') onHelperExited();
  }

  // A helper that names no capabilities counts as not supporting the ring.
  function onHelperReady(capabilities: string[] = []): void {
    // Tells a return from a repeated ready event, which must not renew a spent budget.
    const isBack = !state.helperReady;
    state.helperReady = true;
    state.supported = deps.platform === 'darwin' && capabilities.includes('ringDictationV1');
    if (state.timedOut && isBack && link.canRecover() && link.isUsable()) {
      // keepConnected makes no attempt while paused for this reason, so it would hold back the
      // sync below.
      if (state.reason === 'bluetooth_off') state.reason = undefined;
      link.renewBudget();
    }
    if (isGivenUp()) publish();
    else sync();
  }

  function onHelperExited(): void {
    state.helperReady = false;
    // Pages learn from the growing number that the scan ended, although no complete list came.
    if (state.scanning) state.scanSequence += 1;
    state.scanning = false;
    // Must come before the status changes to 'paused': it starts the budget only if the link was
    // ready.
    loseLink();
    // A new helper knows nothing of the connects that the old one owed a report.
    state.abandoned = 0;
    if (isGivenUp()) {
      publish();
      return;
    }
    if (state.enabled) {
      link.become('paused', 'helper_unavailable');
      if (deps.holder().you) link.openOutage();
    }
    sync();
  }

  const isGivenUp = () => state.status === 'blocked' || state.timedOut;

  // For a link lost through no choice of the user: time to reconnect runs from here if it had been
  // ready, and a discard not yet sent is dropped.
  function loseLink(): void {
    state.discardPending = false;
    if (state.enabled && state.status === 'ready') link.startBudget();
    link.retire();
  }

  function admits(event: DictationEventOf<'ringPress' | 'ringCapture'>): boolean {
    if (!link.isWanted() || !state.supported || state.sleeping) return false;
    // A capture may end behind a locked screen or when the status is no longer 'ready', but still
    // only under the current generation.
    const isEnding = event.type === 'ringCapture' && event.state === 'stopping';
    return event.generation === state.generation && (isEnding || (state.status === 'ready' && !state.locked));
  }

  function lock(locked: boolean): void {
    // The state may hold no value before the first call; that counts as unlocked, so no needless
    // command is sent.
    if (locked === Boolean(state.locked)) return;
    state.locked = locked;
    reports.sendStandby();
  }

  function holderChanged(): void {
    const isOurs = deps.holder().you;
    // A dictation under way keeps the ring until it ends.
    const staysAsItIs = isOurs ? !link.waitsForHolder() : state.status === 'ready' && deps.busy();
    // With the ring ours, there is something to do only if the link was waiting for that.
    if (!link.isWanted() || staysAsItIs) {
      publish();
    } else if (isOurs) {
      state.reason = undefined;
      link.renewBudget();
      link.attempt();
    } else {
      // Read before retire, so that it tells of the link being given up, whatever retire leaves in
      // the state.
      const hadLink = state.generation || state.launched;
      link.retire();
      if (hadLink) link.disconnect();
      link.holdForHolder();
    }
  }

  function scan(): boolean {
    if (state.disposed || !allowed() || state.enabled || !state.helperReady || !state.supported) return false;
    // If the helper doesn't take the command, no scan is marked as running.
    state.scanning = send({ type: 'ring', action: 'scan' });
    return state.scanning;
  }

  // Leaves scanSequence as it is.
  function cancelScan(): void {
    if (!state.scanning) return;
    state.scanning = false;
    link.disconnect();
  }

  function retry({ discard }: { discard: boolean }): void {
    if (!link.isWanted()) return;
    link.renewBudget();
    // A plain retry also clears a discard left over from before.
    state.discardPending = discard;
    link.attempt();
  }

  // With a link waiting on the receipt, the discard is sent now. After a pause there is no link to
  // send it on, so it is remembered for the next one.
  function discardReceipt(): void {
    if (!link.isWanted() || state.sleeping || state.reason !== 'busy_receipt') return;
    if (state.status === 'preparing' && state.generation) {
      link.startBudget();
      reports.sendDiscard();
    } else if (state.status === 'paused') {
      retry({ discard: true });
    }
  }

  function suspend(suspended: boolean): void {
    if (suspended === Boolean(state.sleeping)) return;
    state.sleeping = suspended;
    // Sleep doesn't change why these stand still, so the reason shown is kept and waking makes no
    // attempt.
    if (state.status === 'blocked' || link.waitsForHolder()) {
      if (suspended) link.retire();
      publish();
    } else if (suspended) {
      sleep();
    } else {
      // Timers may not run during sleep, so the budget can be over by the clock without timedOut
      // being set. The sync then finds the pause for sleep and connects.
      if ((state.timedOut || link.isOverBudget()) && link.canRecover()) link.renewBudget();
      sync();
    }
  }

  function sleep(): void {
    if (state.timedOut) {
      // A connection that has given up keeps showing that, rather than 'sleeping'.
      publish();
      return;
    }
    loseLink();
    if (!state.enabled) return;
    link.disconnect();
    link.show('paused', 'sleeping');
  }

  function dispose(): void {
    // Set first, so that a second dispose, or an event set off by this one, is turned away by
    // untilDisposed.
    state.disposed = true;
    switchOff(state.enabled);
    publish();
  }

  // Drops the return value, so it can't wrap admits or scan, which must answer; scan checks for
  // disposal itself.
  function untilDisposed<Given extends unknown[]>(operation: (...given: Given) => void) {
    return (...given: Given) => {
      if (!state.disposed) operation(...given);
    };
  }

  return {
    settings: link.settings,
    sync: untilDisposed(sync),
    handle: untilDisposed(handle),
    admits,
    lock,
    locked: () => Boolean(state.locked),
    holderChanged: untilDisposed(holderChanged),
    scan,
    cancelScan,
    retry: () => retry({ discard: false }),
    discardReceipt,
    suspend: untilDisposed(suspend),
    dispose: untilDisposed(dispose),
  };
}
