/** Which shape the bar has. It is one element, the shell, that changes with what dictation does. */
import type { BarConfig } from '../../../main/dictation/bar/bar-bridge.ts';
import { MAX_DICTATION_MS } from '../../../main/dictation/dictation-state.ts';
import type { SteadyState } from '../bridge-state.ts';
import { secondsUntil } from '../waiting.ts';

export type Capsule =
  | { kind: 'none' | 'cancelled' }
  | { kind: 'auto-send'; until: number }
  /** Armed, it has heard nothing yet. */
  | { kind: 'hold' | 'handsfree'; armed: boolean; ring: boolean }
  | { kind: 'processing'; ring: boolean };

export type ShellState =
  'handle' | 'tools' | 'hold' | 'handsfree' | 'processing' | 'countdown' | 'pill' | 'gone';

const COUNTDOWN_MS = 30_000;

export function capsuleOf(state: SteadyState, heard: boolean): Capsule {
  const ring = state.source === 'ring';
  switch (state.phase) {
    case 'idle':
      return state.autoSend ? { kind: 'auto-send', until: state.autoSend.until } : { kind: 'none' };
    case 'listening':
      return {
        kind: state.provisional || state.trigger === 'hold' ? 'hold' : 'handsfree',
        armed: !heard,
        ring,
      };
    case 'finishing':
    case 'pasting':
      return { kind: 'processing', ring };
    case 'cancelled':
      return { kind: 'cancelled' };
  }
}

/** The seconds that are left, once the longest dictation is nearly over. */
export function clockOf(elapsedMs: number): number | undefined {
  return elapsedMs >= MAX_DICTATION_MS - COUNTDOWN_MS ? secondsUntil(MAX_DICTATION_MS, elapsedMs) : undefined;
}

export interface ShellCauses {
  capsule: Capsule;
  config: Pick<BarConfig, 'hidden' | 'visibility' | 'meetingLive'>;
  /** The bar is being dragged, and the puck stands for it. */
  puck: boolean;
  /** Meeting notes were asked for, and their pill isn't there yet. */
  handoff: boolean;
  hovering: boolean;
}

export function shellOf({ capsule, config, puck, handoff, hovering }: ShellCauses): ShellState {
  if (puck) return 'gone';
  if (handoff) return 'pill';
  switch (capsule.kind) {
    case 'auto-send':
      return 'countdown';
    case 'cancelled':
      return config.meetingLive ? 'gone' : 'handle';
    case 'none':
      if (config.hidden || config.visibility !== 'always' || config.meetingLive) return 'gone';
      return hovering ? 'tools' : 'handle';
    default:
      return capsule.kind;
  }
}
