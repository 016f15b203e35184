/**
 * How much room the page asks for, and when. The window grows at once, but shrinks only when the bar is at rest again.
 * A window that gets smaller shows its old picture in the wrong place for a moment: until it has landed, what would
 * jump is not drawn.
 */
import type { Schedule, Scheduled } from '../../../main/base/schedule.ts';
import {
  type BarDock,
  type BarExtent,
  extentHolds,
  extentsCross,
} from '../../../main/dictation/bar/bar-layout.ts';
import { createStore } from '../../kit/data/store.ts';
import type { SteadyState } from '../bridge-state.ts';
import type { ShellState } from '../shell/shell-state.ts';

export const SHRINK_SETTLE_MS = 200;
export const LAND_MS = 150;
export const LAND_GIVE_UP_MS = 1_500;

export interface Drawn {
  dragging: boolean;
  /** A setup, or the ring's invitation. */
  panel: boolean;
  state: SteadyState;
  shell: ShellState;
}

export function extentOf({ dragging, panel, state, shell }: Drawn): BarExtent {
  if (dragging) return 'drag';
  if (panel) return 'panel';
  if (state.notice || state.phase === 'cancelled') return 'message';
  if (shell === 'tools' || shell === 'countdown') return 'hover';
  return shell === 'handle' || shell === 'gone' ? 'rest' : 'capsule';
}

export interface ReportedExtent {
  told?: BarExtent;
  /** The extent whose window is waited for. */
  landing?: BarExtent;
}

export function createExtentReport(setExtent: (extent: BarExtent) => void, schedule: Schedule) {
  const state = createStore<ReportedExtent>({});
  let shrink: Scheduled | undefined;
  let landed: Scheduled | undefined;

  function report(dock: BarDock, extent: BarExtent): void {
    shrink?.cancel();
    const { told } = state.get();
    if (extent === told) return;
    if (!told || !extentHolds(dock, told, extent)) {
      if (told && extentsCross(dock, told, extent)) tellAndLand(extent);
      else tell(extent, state.get().landing);
    } else if (extent === 'rest') {
      shrink = schedule(() => tellAndLand(extent), SHRINK_SETTLE_MS);
    }
  }

  function tell(told: BarExtent, landing: BarExtent | undefined): void {
    setExtent(told);
    state.set({ told, landing });
  }

  function tellAndLand(extent: BarExtent): void {
    tell(extent, extent);
    landIn(LAND_GIVE_UP_MS);
  }

  function landIn(milliseconds: number): void {
    landed?.cancel();
    landed = schedule(() => state.set({ told: state.get().told }), milliseconds);
  }

  function windowShrank(): void {
    if (state.get().landing) landIn(LAND_MS);
  }

  return { state, report, windowShrank };
}

/** While `shrinking` the handle is not drawn, while `crossing` nothing is. */
export function hiddenMeanwhile({ told, landing }: ReportedExtent, dock: BarDock, extent: BarExtent) {
  if (!told) return { shrinking: false, crossing: false };
  if (extent === 'rest') return { shrinking: told !== 'rest' || landing === 'rest', crossing: false };
  return { shrinking: false, crossing: extentsCross(dock, told, extent) || landing === extent };
}
