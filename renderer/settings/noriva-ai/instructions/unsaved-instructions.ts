/** Instructions that are being written: up to 2,000 characters, and somebody may look something up amid them. */
import { createStore, useStore } from '../../../kit/data/store.ts';
import type { DraftKind } from '../../../kit/page/kept-drafts.ts';

const unsaved = createStore<ReadonlyMap<string, string>>(new Map());

export const unsavedInstructions: DraftKind = {
  name: 'instructions',
  subscribe: unsaved.subscribe,
  written: () => unsaved.get(),
  has: (card) => unsaved.get().has(card),
  restore: writeInstructions,
};

export function useUnsavedInstructions(card: string): string | undefined {
  return useStore(unsaved).get(card);
}

export function writeInstructions(card: string, text: string) {
  unsaved.set(new Map(unsaved.get()).set(card, text));
}

/** They were given up, or this text of them is saved: what has been written since then stays. */
export function dropInstructions(card: string, saved = unsaved.get().get(card)) {
  const rest = new Map(unsaved.get());
  if (rest.get(card) !== saved) return;
  if (rest.delete(card)) unsaved.set(rest);
}

export function forgetUnsavedInstructions() {
  unsaved.set(new Map());
}
