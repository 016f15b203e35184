/** The ways into the ring's setup and out of it: the invitation when a ring is nearby, the main window, and "no more". */
import type { BarBridge } from '../../../main/dictation/bar/bar-bridge.ts';
import { createStore } from '../../kit/data/store.ts';
import type { BridgeState, FollowedCore } from '../bridge-state.ts';
import type { Setup } from '../setup/setup.ts';

export interface RingOffer {
  /** The invitation is used up, for as long as the page lives. */
  offeredRing: boolean;
  discoveryFailed: boolean;
  dismissing: boolean;
  dismissFailed: boolean;
}

export function createRingOffer(bridge: BarBridge, core: FollowedCore, setup: Setup) {
  const state = createStore<RingOffer>({
    offeredRing: false,
    discoveryFailed: false,
    dismissing: false,
    dismissFailed: false,
  });
  const change = (changed: Partial<RingOffer>) => state.set({ ...state.get(), ...changed });
  const failDiscovery = () => change({ discoveryFailed: true });
  let scanned = false;

  function openSetup(): void {
    change({ offeredRing: true });
    setup.showRing();
  }

  async function dismissRing(): Promise<void> {
    if (state.get().dismissing) return;
    change({ dismissing: true, dismissFailed: false });
    const isStored = await bridge.dismissRingSetup().catch(() => false);
    change({ dismissing: false, ...(isStored ? { offeredRing: true } : { dismissFailed: true }) });
    if (isStored) setup.hide();
  }

  core.known.subscribe(() => {
    const known = core.known.get();
    if (scanned || !isNewToRings(known) || known.ring?.enabled) return;
    scanned = true;
    bridge.ringAction('scan').catch(failDiscovery);
  });
  bridge.onRingSetupOpen(() => core.known.get().ring?.supported !== false && openSetup());

  return { state, dismissRing, accept: () => bridge.ringSetupActive(true).then(openSetup, failDiscovery) };
}

function isNewToRings({ ring, config }: BridgeState): boolean {
  return Boolean(ring?.supported && config && !config.ringSetup.connected && !config.ringSetup.dismissed);
}

export function isInvited(known: BridgeState, { offeredRing, discoveryFailed }: RingOffer): boolean {
  const { ring, config, state } = known;
  const hasNews = Boolean(ring?.devices.length) || discoveryFailed;
  // A notice has the same place, and only a few seconds.
  const isQuiet = state.phase === 'idle' && !state.notice && !config?.meetingLive;
  return !offeredRing && isNewToRings(known) && hasNews && isQuiet;
}
