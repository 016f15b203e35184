/**
 * Everything that is under way, as the controller's parts share it, and the one state that the bar and the windows
 * are shown of it.
 */
import type { Now, Scheduled } from '../../base/schedule.ts';
import { type DictationNotice, type DictationState, IDLE_STATE, NOTICE_MS } from '../dictation-state.ts';
import type { RingEventOf } from '../ring/ring-messages.ts';
import type { ControllerDeps } from './controller-deps.ts';
import type { DictationItem } from './dictation-item.ts';

export interface Flight {
  /** In the order of their begin. */
  readonly items: Map<string, DictationItem>;
  listening?: DictationItem;
  /** Those that wait for delivery, in the order of their stop. */
  queue: DictationItem[];
  /** The one whose text is on its way into a field or onto the clipboard. */
  pasting?: DictationItem;
  undo?: { item: DictationItem; until: number; timer: Scheduled };
  /** A press of the ring is shown as listening before its capture has begun. */
  press?: { report: RingEventOf<'ringPress'>; now: Now; startedAt: number; timer: Scheduled };

  has: (item: DictationItem) => boolean;
  /** The one that the state tells of. */
  current: () => DictationItem | undefined;
  forget: (item: DictationItem) => void;
  state: () => DictationState;
  publish: () => void;
  /** Replaces the one that shows, and publishes. */
  showNotice: (kind: DictationNotice, historyId?: string) => void;
  withdrawNotice: () => void;
}

export const WARN_DICTATION_MS = 590_000;
const LEVEL_EMIT_MS = 33;

export function createFlight({
  emit,
  elapsed,
  schedule,
}: Pick<ControllerDeps, 'emit' | 'elapsed' | 'schedule'>): Flight {
  const items = new Map<string, DictationItem>();
  let notice: { value: NonNullable<DictationState['notice']>; timer: Scheduled } | undefined;
  let published = { ...comparable(IDLE_STATE), at: Number.NEGATIVE_INFINITY };

  const has = (item: DictationItem) => items.get(item.id) === item;

  function current(): DictationItem | undefined {
    if (flight.listening) return flight.listening;
    return [...items.values()].findLast(
      (item) => !item.discard && !item.claimed && item !== flight.undo?.item,
    );
  }

  function forget(item: DictationItem): void {
    for (const timer of Object.values(item.timers)) timer.cancel();
    if (has(item)) items.delete(item.id);
    if (flight.listening === item) flight.listening = undefined;
    if (flight.pasting === item) flight.pasting = undefined;
    flight.queue = flight.queue.filter((each) => each !== item);
  }

  function activity(): DictationState {
    const { press, listening, undo } = flight;
    const since = ({ now, startedAt }: Pick<DictationItem, 'now' | 'startedAt'>) => ({
      startedAt,
      elapsedMs: now() - startedAt,
    });
    if (press && !listening) {
      return {
        phase: 'listening',
        source: 'ring',
        trigger: 'ring',
        provisional: true,
        ...since(press),
        level: 0,
      };
    }
    const item = current();
    if (!item) return undo ? { ...IDLE_STATE, phase: 'cancelled', undoUntil: undo.until } : IDLE_STATE;
    const { phase, source, trigger } = item;
    const shown = { phase, source, trigger, ...since(item), level: listening?.level ?? 0 };
    return listening && shown.elapsedMs >= WARN_DICTATION_MS ? { ...shown, warning: 'nearLimit' } : shown;
  }

  const state = () => (notice ? { ...activity(), notice: notice.value } : activity());

  /** A mere move of the level that comes too soon is dropped, not put off: the next frame brings a newer one. */
  function publish(): void {
    const shown = state();
    const next = { ...comparable(shown), at: elapsed() };
    const isStill = next.level === published.level && next.elapsedMs === published.elapsedMs;
    if (next.rest === published.rest && (isStill || next.at - published.at < LEVEL_EMIT_MS)) return;
    published = next;
    emit(shown);
  }

  function showNotice(kind: DictationNotice, historyId?: string): void {
    notice?.timer.cancel();
    const value = historyId ? { kind, historyId } : { kind };
    notice = { value, timer: schedule(withdrawNotice, NOTICE_MS[kind]) };
    publish();
  }

  function withdrawNotice(): void {
    notice?.timer.cancel();
    notice = undefined;
    publish();
  }

  const flight: Flight = {
    items,
    queue: [],
    has,
    current,
    forget,
    state,
    publish,
    showNotice,
    withdrawNotice,
  };
  return flight;
}

function comparable({ level, elapsedMs, ...rest }: DictationState) {
  return { level, elapsedMs, rest: JSON.stringify(rest) };
}
