/**
 * The one file that is being removed and can still be had back. Nothing is written until the time for that is over,
 * or until something comes that has to find the file gone.
 */
import { useSyncExternalStore } from 'react';
import type { FileReference } from '../../main/conversation/message/handed-context.ts';
import { createStore, useStore } from '../kit/data/store.ts';
import { onLeaving } from '../kit/page/last-word.ts';

export const REMOVAL_UNDO_MS = 10_000;
/** After this the lists have heard of a removal. A file that they still have was given back. */
const LISTS_FOLLOW_MS = 5000;

interface HeldRemoval {
  /** What the file is removed from. */
  holder: string;
  file: FileReference;
  /** Fails where the file stays. */
  write: () => Promise<unknown>;
}

const held = createStore<(HeldRemoval & { end: ReturnType<typeof setTimeout> }) | undefined>(undefined);
/** The ids of files whose removal was written, and that may be listed a moment longer. */
const leaving = createStore<ReadonlySet<string>>(new Set());
let written: Promise<unknown> = Promise.resolve();
let stopHolding = () => {};

export function holdRemoval(removal: HeldRemoval) {
  flushRemoval();
  held.set({ ...removal, end: setTimeout(flushRemoval, REMOVAL_UNDO_MS) });
  stopHolding = onLeaving(flushRemoval);
}

/** Settles when the file is gone, also when it was on its way already. It never fails. */
export function flushRemoval(): Promise<unknown> {
  const removal = held.get();
  if (!removal) return written;
  const { id } = removal.file;
  const show = () => leaving.set(new Set([...leaving.get()].filter((each) => each !== id)));
  leaving.set(new Set([...leaving.get(), id]));
  undoRemoval();
  const gone = removal.write().then(() => void setTimeout(show, LISTS_FOLLOW_MS), show);
  written = Promise.all([written, gone]);
  return written;
}

/** Carries out the removal that waits, if it is of this holder: another pane's file may still be had back. */
export function flushRemovalFrom(holder: string) {
  if (held.get()?.holder === holder) flushRemoval();
}

export function undoRemoval() {
  const removal = held.get();
  if (!removal) return;
  clearTimeout(removal.end);
  stopHolding();
  held.set(undefined);
}

export function useRemoving(holder: string): FileReference | undefined {
  return useSyncExternalStore(held.subscribe, () => {
    const removal = held.get();
    return removal?.holder === holder ? removal.file : undefined;
  });
}

export function useLeaving(): ReadonlySet<string> {
  return useStore(leaving);
}
