/**
 * What the user has written on cards and not sent yet. It stays until its card is decided: whoever looks something up
 * elsewhere comes back to their words, and never sends others.
 */
import { createStore, type Store } from '../../../kit/data/store.ts';
import type { DraftKind } from '../../../kit/page/kept-drafts.ts';
import type { Edits } from './approval-rules.ts';

export interface Writing {
  edits: Edits;
  /** The written answer. */
  words: string;
  /** A mail's texts are fields. */
  editing: boolean;
}

const written = createStore<ReadonlyMap<string, Store<Writing>>>(new Map());

export const writtenCards: DraftKind = {
  name: 'card',
  subscribe: written.subscribe,
  *written() {
    for (const [card, writing] of written.get()) {
      const { edits, ...rest } = writing.get();
      yield [card, JSON.stringify({ ...rest, edits: [...edits] })];
    }
  },
  has: (card) => written.get().has(card),
  restore(card, draft) {
    const { edits, ...rest } = JSON.parse(draft);
    keepWriting(card, createStore({ ...rest, edits: new Map(edits) }));
  },
};

export function writingOn(card: string): Store<Writing> {
  return written.get().get(card) ?? createStore<Writing>({ edits: new Map(), words: '', editing: false });
}

export function keepWriting(card: string, writing: Store<Writing>) {
  written.set(new Map(written.get()).set(card, writing));
}

export function dropWriting(card: string) {
  const rest = new Map(written.get());
  if (rest.delete(card)) written.set(rest);
}

export function forgetWriting() {
  written.set(new Map());
}
