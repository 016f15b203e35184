/** What lives as long as the page: the road to the core, what it last said, and the few things the page keeps itself. */
import { createContext, use } from 'react';
import type { Schedule } from '../../main/base/schedule.ts';
import type { BarBridge } from '../../main/dictation/bar/bar-bridge.ts';
import { useStore } from '../kit/data/store.ts';
import { type BridgeState, followBridge } from './bridge-state.ts';
import { createRingOffer } from './ring/ring-offer.ts';
import { createExtentReport } from './room/extent-report.ts';
import { createPassThrough } from './room/pass-through.ts';
import { createSetup } from './setup/setup.ts';

/**
 * Optional, because the page may be opened without the bridge; then nothing is created or drawn.
 */
declare global {
  interface Window {
    readonly dictationBar?: BarBridge;
  }
}

/**
 * The order matters: setup needs the core, and the ring's offer needs both. Following the core
 * subscribes to the bridge at once, so this is called once for a page and not while drawing.
 */
export function createBar(bridge: BarBridge, schedule: Schedule) {
  const core = followBridge(bridge);
  const setup = createSetup(bridge, core, schedule);
  return {
    bridge,
    core,
    setup,
    ringOffer: createRingOffer(bridge, core, setup),
    extents: createExtentReport(bridge.setExtent, schedule),
    passThrough: createPassThrough(bridge.setInteractive),
  };
}

type Bar = ReturnType<typeof createBar>;

/**
 * Has no default bar, so that useBar can tell a missing provider and throw.
 */
export const BarContext = createContext<Bar | undefined>(undefined);

export function useBar(): Bar {
  const bar = use(BarContext);
  if (!bar) throw new Error('A part of the dictation bar is drawn outside it.');
  return bar;
}

/**
 * Draws again when the known state changes, which a new sound level alone doesn't do; the level is
 * read from core.latest().
 */
export const useBridgeState = (): BridgeState => useStore(useBar().core.known);
export const useSetup = () => useStore(useBar().setup.state);
