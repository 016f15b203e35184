/**
 * What the core last said. While somebody speaks it says something thirty times a second, nearly always only another
 * level: that is kept apart for the meter, and draws nothing else.
 */
import type { BarBridge, BarConfig } from '../../main/dictation/bar/bar-bridge.ts';
import type { DictationPermissions } from '../../main/dictation/dictation-permissions.ts';
import { type DictationState, IDLE_STATE } from '../../main/dictation/dictation-state.ts';
import type { RingSettings } from '../../main/dictation/ring-settings.ts';
import { createStore } from '../kit/data/store.ts';
import { unanswered } from './waiting.ts';

/** A dictation without what changes with every frame of sound. */
export type SteadyState = Omit<DictationState, 'level' | 'elapsedMs'>;

export interface BridgeState {
  state: SteadyState;
  /** This dictation has picked up a voice. */
  heard: boolean;
  ring: RingSettings | null;
  config: BarConfig | null;
  permissions: DictationPermissions | null;
}

const HEARD_LEVEL = 0.05;

export type FollowedCore = ReturnType<typeof followBridge>;

export function followBridge(bridge: BarBridge) {
  const known = createStore<BridgeState>({
    state: { phase: 'idle' },
    heard: false,
    ring: null,
    config: null,
    permissions: null,
  });
  let latest = IDLE_STATE;

  function take(news: Partial<BridgeState>): void {
    const next = { ...known.get(), ...news };
    if (JSON.stringify(next) !== JSON.stringify(known.get())) known.set(next);
  }

  function takeState(whole: DictationState): void {
    latest = whole;
    const { level, elapsedMs: _elapsed, ...state } = whole;
    take({ state, heard: state.phase === 'listening' && (known.get().heard || level >= HEARD_LEVEL) });
  }

  const takePermissions = (permissions: DictationPermissions | null) => take({ permissions });

  follow(bridge.onRingChange, bridge.ringState, (ring: RingSettings | null) => take({ ring }));
  follow(bridge.onState, bridge.getState, takeState);
  follow(bridge.onConfig, bridge.getConfig, (config: BarConfig) => take({ config }));
  follow(bridge.onPermissionsChange, bridge.permissions, takePermissions);

  return { known, latest: () => latest, takePermissions };
}

/** An event is newer than the answer to the first read, whichever of them arrives first. */
function follow<Value>(
  subscribe: (listener: (value: Value) => void) => unknown,
  read: () => Promise<Value>,
  take: (value: Value) => void,
): void {
  let wasTold = false;
  subscribe((value) => {
    wasTold = true;
    take(value);
  });
  unanswered(read().then((value) => wasTold || take(value)));
}
