/**
 * Connecting a ring from its setup: the card scans, takes the person's own ring without asking where it can tell
 * which that is, and lets them pick otherwise. The connection itself is the core's.
 */
import type { TextKey } from '../../../catalogs/translator.ts';
import type { BarRequests } from '../../../main/dictation/bar/bar-bridge.ts';
import type { FoundRing, RingSettings } from '../../../main/dictation/ring-settings.ts';
import { createStore } from '../../kit/data/store.ts';

type Command = 'connect' | 'scan' | 'retry' | 'disconnect' | 'discard-receipt' | 'allow';

export interface CardState {
  /**
   * The id of the ring to connect. While a ring is enabled, news of another device puts that one
   * here.
   */
  selected: string | null;
  /**
   * The person is to choose among the rings found, and connect then takes the selected one instead
   * of scanning.
   */
  picker: boolean;
  /** A scan of the card's own waits for its result. */
  discovering: boolean;
  /**
   * The last scan gave no ring that may be taken or offered. The next scan clears it.
   */
  notFound: boolean;
  /**
   * The command now running. While it is set, run accepts nothing but a disconnect.
   */
  pending?: Command;
  failed: boolean;
}

export type RingCard = ReturnType<typeof createRingCard>;

/**
 * Commands go through run and news of the ring through follow. Both end in takeScanResult, so a
 * scan's result is taken whichever of its answer and its news comes last.
 */
export function createRingCard(bridge: BarRequests, first: RingSettings) {
  const state = createStore<CardState>({
    selected: first.enabled ? first.deviceId : null,
    picker: false,
    discovering: false,
    notFound: false,
    failed: false,
  });
  const change = (changed: Partial<CardState>) => state.set({ ...state.get(), ...changed });
  let ring = first;
  // The scan sequence at the start of the card's own scan. A result has to be above it.
  let scanFrom = 0;
  // The number of the latest command; a command that ends with an older number has been overtaken.
  let operation = 0;

  /** One command at a time, but whatever runs can be called off. Only the latest one's end counts. */
  async function run(
    name: Command,
    command: () => Promise<unknown>,
    begun: Partial<CardState> = {},
  ): Promise<void> {
    const { pending } = state.get();
    // A disconnect may overtake any command but another disconnect. Anything else is dropped, not
    // queued.
    if (pending && (name !== 'disconnect' || pending === name)) return;
    // Taken before the command starts, so that from here on an earlier one can no longer report
    // its end.
    const own = ++operation;
    change({ ...begun, pending: name, failed: false });
    // A refused connection is answered with false.
    const failed = (await command().catch(() => false)) === false;
    // Without this, a connection that was called off would still show its failure, or clear the
    // pending state of the command after it.
    if (own !== operation) return;
    if (name === 'connect' && !failed) change({ picker: false });
    // A scan that failed will bring no result, so the card stops waiting for one.
    if (name === 'scan' && failed) change({ discovering: false });
    // Has to come before takeScanResult, which does nothing while a command is pending.
    change({ pending: undefined, failed });
    takeScanResult();
  }

  function discover(): Promise<void> {
    const scan = () => {
      // Read only once run has accepted the scan, so that a dropped one doesn't move the mark of a
      // scan still under way.
      scanFrom = ring.scanSequence;
      return bridge.ringAction('scan');
    };
    return run('scan', scan, { picker: false, notFound: false, discovering: true });
  }

  const connect = (id: string) => run('connect', () => bridge.ringConnect(id), { selected: id });

  /** It may come before the scan's own answer, and waits for that: until then a connect would be refused. */
  function takeScanResult(): void {
    const { discovering, pending } = state.get();
    // With scanFrom at 3, settings that still say 3 are from before the scan and 4 is its result.
    // While the account's rings are loading the result waits too, since they decide which ring is
    // the person's own.
    if (!discovering || pending || ring.scanSequence <= scanFrom || ring.bindingStatus === 'loading') return;
    // Cleared before anything is decided, so that further news can't take the same result twice.
    change({ discovering: false });
    const own = ownRing(ring);
    // A ring known as the person's own is connected without asking. If the account has rings and
    // none of them was found, the others aren't offered: that counts as not found, as an empty
    // scan does. Otherwise the person picks, with the ring used last already selected if it is
    // there.
    if (own) void connect(own.id);
    else if (ring.boundDevices?.length || ring.devices.length === 0) change({ notFound: true });
    else change({ picker: true, selected: ring.devices.find((each) => isPrevious(ring, each))?.id ?? null });
  }

  function follow(next: RingSettings): void {
    const before = ring;
    ring = next;
    // A ring that has just been enabled leaves nothing to look for, even if the scan's result is
    // still to come.
    if (ring.enabled && !before.enabled) change({ discovering: false });
    // News that changes neither of these leaves the selection alone, so that a choice in the
    // picker survives a change of status.
    if (ring.enabled !== before.enabled || ring.deviceId !== before.deviceId) {
      change(ring.enabled ? { selected: ring.deviceId } : { selected: null, picker: false });
    }
    takeScanResult();
  }

  return {
    state,
    follow,
    discover,
    select: (selected: string) => change({ selected }),
    connect(): Promise<void> {
      const { picker, selected } = state.get();
      // The picker's choice is connected as it stands; in every other case a scan comes first and
      // may connect by itself.
      return picker && selected ? connect(selected) : discover();
    },
    retry: () => run('retry', () => bridge.ringAction('retry')),
    discardReceipt: () => run('discard-receipt', () => bridge.ringAction('discard-receipt')),
    // Stops the waiting as well, so that a scan's late result doesn't connect a ring after all.
    disconnect: () => run('disconnect', () => bridge.ringAction('disconnect'), { discovering: false }),
    allow: () => run('allow', () => bridge.allow('accessibility')),
    /** What is still on its way changes nothing any more. */
    leave(): void {
      // The running command now holds an older number than this, and run returns before it touches
      // the state.
      operation += 1;
    },
  };
}

/**
 * Without a previous ring nothing matches.
 */
const isPrevious = ({ previousDevice }: RingSettings, { mac }: FoundRing) =>
  previousDevice !== undefined && mac === previousDevice.mac;

/** With the one that was used last in front. */
export function listedRings(ring: RingSettings): FoundRing[] {
  // Sorts a copy, and rings that compare equal keep their order: a, b, c with c used last becomes
  // c, a, b.
  return ring.devices.toSorted(
    (one, other) => Number(isPrevious(ring, other)) - Number(isPrevious(ring, one)),
  );
}

function ownRing(ring: RingSettings): FoundRing | undefined {
  const { boundDevices = [], devices } = ring;
  // With no rings in the account, one found ring is clear enough to take; with two or more it is
  // left to the person.
  if (boundDevices.length === 0) return devices.length === 1 ? devices[0] : undefined;
  // Searched with the last used in front, so that this one wins where several of the account's
  // rings are found.
  return listedRings(ring).find(({ mac }) => boundDevices.some((bound) => bound.mac === mac));
}

export interface CardButton {
  label: TextKey;
  /** One that does nothing only says what is under way. */
  does?: 'connect' | 'retry' | 'discardReceipt' | 'disconnect' | 'allow';
  /**
   * Set while a command is pending, for a button that only shows progress, or where a choice is
   * lacking.
   */
  disabled: boolean;
  spins?: boolean;
}

/** The primary one first. */
export function cardButtons(ring: RingSettings, card: CardState): CardButton[] {
  const { enabled, status, reason } = ring;
  const { discovering, pending } = card;
  const disabled = pending !== undefined;
  // A scan of the card's own looks the same as a ring that is connecting.
  const busy = discovering || status === 'connecting' || status === 'preparing';
  const retry: CardButton = { label: 'dictation.settings.ring.retry', does: 'retry', disabled };

  function primary(): CardButton {
    // Asked before busy, because a ring that is preparing would otherwise show only its progress
    // and give no way to discard the receipt.
    if (enabled && reason === 'busy_receipt' && (status === 'preparing' || status === 'paused')) {
      const spins = pending === 'discard-receipt';
      return { label: 'dictation.ring.discard-receipt', does: 'discardReceipt', disabled, spins };
    }
    if (busy || status === 'reconnecting') return { label: progressLabel(), disabled: true, spins: true };
    if (enabled && (status === 'blocked' || status === 'paused')) return retry;
    // An open picker with nothing selected must not connect, since connect would then start a new
    // scan instead.
    const lacksChoice = card.picker && !card.selected;
    return { label: 'dictation.settings.ring.connect', does: 'connect', disabled: disabled || lacksChoice };
  }

  function progressLabel(): TextKey {
    if (status === 'reconnecting') return 'dictation.ring.auto-reconnect';
    return status === 'preparing' ? 'dictation.ring.prepare' : 'dictation.settings.ring.state.connecting';
  }

  function stopLabel(): TextKey {
    // Covers a scan too: until a connection stands, stopping means calling it off.
    if (busy || pending === 'connect') return 'dictation.ring.cancel';
    return status === 'reconnecting'
      ? 'dictation.settings.ring.stop-retry'
      : 'dictation.settings.ring.disconnect';
  }

  const buttons = [primary()];
  // Offered also before the ring is enabled, so that a scan or a connection under way can be
  // stopped.
  if (enabled || discovering || pending === 'scan' || pending === 'connect') {
    // Stays usable while other commands are pending, as run lets a disconnect past them.
    buttons.push({ label: stopLabel(), does: 'disconnect', disabled: pending === 'disconnect' });
  }
  // The primary button only shows progress here, so trying at once needs a button of its own. For
  // a blocked or paused ring the primary one is that button already.
  if (status === 'reconnecting') buttons.push(retry);
  if (reason === 'accessibility')
    buttons.push({ label: 'dictation-bar.action.allow', does: 'allow', disabled: false });
  return buttons;
}
