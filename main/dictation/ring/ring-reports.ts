/** What the helper reports of the ring, as it moves the link. Only reports of the current generation do. */
import type { RingLink, RingLinkDeps } from './ring-link.ts';
import type { RingEventOf } from './ring-messages.ts';

/** The ring refuses for a cause that passes. */
const RECOVERABLE = new Set([
  'busy',
  ...[2, 3, 4, 7, 9, 10, 11].map((code) => `rejected_${code}`),
  'authorization_expired',
  'auth_unavailable',
]);

type StatusReport = RingEventOf<'ringStatus'>;

/**
 * Works on the link's own `state`, not a copy: what a report changes here is what `attempt` and
 * `settings` see next.
 */
export function createRingReports({ allowed, send, log }: RingLinkDeps, link: RingLink) {
  const { state } = link;
  const isListening = () => link.isWanted() && !state.sleeping;

  function onDevices({ devices, complete }: RingEventOf<'ringDevices'>): void {
    if (!allowed()) return;
    if (complete !== false) {
      state.scanning = false;
      state.scanSequence += 1;
    }
    state.devices = devices;
    link.publish();
  }

  function onInfo({ generation, battery, firmware }: RingEventOf<'ringInfo'>): void {
    if (!isListening() || generation !== state.generation) return;
    // Battery and firmware may come in separate reports, so an absent one keeps its last value. A
    // battery of 0 is taken, as `??` passes over only null and undefined.
    state.info = { battery: battery ?? state.info.battery, firmware: firmware ?? state.info.firmware };
    link.publish();
  }

  function onStatus(report: StatusReport): void {
    if (report.reason === 'bluetooth_restored') onBluetoothRestored(report);
    else if (isCurrent(report)) follow(report);
  }

  function onBluetoothRestored({ generation }: StatusReport): void {
    if (!isListening()) return;
    if (!link.canRecover() || !link.isUsable()) {
      link.publish();
      return;
    }
    // Late word of a link given up is no new hope, unless the ring waits for Bluetooth itself.
    const isRetired = link.retired.has(generation) && state.reason !== 'bluetooth_off';
    // With no current generation the report is compared with itself, so this is false.
    const isAnother = (state.generation ?? generation) !== generation;
    if (!state.timedOut && (isRetired || isAnother)) return;
    // Must precede the attempt, which does nothing while `timedOut` stands.
    link.renewBudget();
    link.attempt();
  }

  /** A connect learns its generation from the first report that says "connecting". */
  function isCurrent({ generation, state: reported }: StatusReport): boolean {
    if (link.retired.has(generation)) return false;
    const isNew = reported === 'connecting' && generation !== state.generation;
    // A connect given up before its generation was known still reports "connecting" later. With
    // one abandoned, the first new generation is retired and the second may become current. This
    // comes before the check for sleep, so that the count stays right meanwhile.
    if (isNew && state.abandoned > 0) {
      state.abandoned -= 1;
      link.retired.add(generation);
      return false;
    }
    if (!isListening() || state.timedOut) return false;
    if (isNew && !state.generation) {
      state.generation = generation;
      state.launched = false;
      // The lock may have come when there was no generation to send it for.
      if (state.locked) sendStandby();
    }
    return generation === state.generation;
  }

  function follow({ state: reported, reason }: StatusReport): void {
    if (reported === 'preparing' && reason === 'busy_receipt' && state.discardPending) sendDiscard();
    // The wish to discard outlasts "connecting" only: the first other report either sends it,
    // above, or ends it.
    if (reported !== 'connecting') state.discardPending = false;

    if (reported === 'ready') {
      // Read before `standDown`, which clears the outage.
      const notice = state.outage ? 'reconnected' : undefined;
      link.standDown();
      link.become('ready');
      link.publish(notice);
    } else if (reported === 'disconnected' || (reported === 'blocked' && RECOVERABLE.has(reason ?? ''))) {
      lose(reason);
    } else {
      // No recoverable cause gets here, so a pending retry is dropped.
      if (reported === 'blocked') link.cancelRetry();
      link.show(reported, reason);
    }
  }

  function lose(reason: string | undefined): void {
    // A retry is already pending; counting this loss too would lengthen the delay.
    if (state.status === 'reconnecting') return;
    // Only the loss of a working link starts the five minutes; failed attempts go on spending the
    // same ones.
    if (state.status === 'ready') link.startBudget();
    link.become('disconnected', reason);
    link.openOutage();
    if (reason === 'bluetooth_off') {
      link.cancelRetry();
      link.show('paused', reason);
    } else {
      link.retryLater();
    }
  }

  /** A ring's press begins no dictation behind a locked screen. */
  function sendStandby(): void {
    const { generation, locked } = state;
    if (generation) send({ type: 'ring', action: 'standby', generation, enabled: !locked });
  }

  function sendDiscard(): void {
    const { generation } = state;
    if (!generation) return;
    state.discardPending = false;
    log('[ring.connection] discard_receipt requested');
    send({ type: 'ring', action: 'discardReceipt', generation });
  }

  return { onDevices, onInfo, onStatus, sendStandby, sendDiscard };
}
