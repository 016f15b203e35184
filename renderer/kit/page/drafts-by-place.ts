/** Drafts of one kind, each under the place where it is written. They outlive the screen, and their page. */
import { createStore } from '../data/store.ts';
import type { DraftKind } from './kept-drafts.ts';

interface Forms<Draft> {
  /** None for a draft that needn't outlive the page. */
  toText: (draft: Draft) => string | undefined;
  fromText: (text: string) => Draft;
}

export function createDraftsByPlace<Draft>(name: string, { toText, fromText }: Forms<Draft>) {
  const store = createStore<ReadonlyMap<string, Draft>>(new Map());
  const read = (place: string) => store.get().get(place);
  const write = (place: string, draft: Draft) => store.set(new Map(store.get()).set(place, draft));

  const kind: DraftKind = {
    name,
    subscribe: store.subscribe,
    *written() {
      for (const [place, draft] of store.get()) {
        const text = toText(draft);
        if (text !== undefined) yield [place, text];
      }
    },
    has: (place) => store.get().has(place),
    restore: (place, text) => write(place, fromText(text)),
    forget: () => store.set(new Map()),
  };

  return {
    kind,
    store,
    read,
    write,
    drop(place: string) {
      const rest = new Map(store.get());
      if (rest.delete(place)) store.set(rest);
    },
    forget: kind.forget,
  };
}
