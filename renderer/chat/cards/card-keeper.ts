/**
 * A card under a running reply is drawn anew when the reply's saved row takes over. What the user has begun on it, an
 * edit or a sign-in in the browser, goes on in the new one, and ends only when no card shows it any more.
 */
import { useEffect, useState } from 'react';

interface Begun {
  /** Returns what ends it. */
  start: () => () => void;
}

interface Kept<State> {
  key: string;
  state: State;
  cards: number;
  stop?: () => void;
}

export function createCardKeeper<State extends Begun>() {
  const shown = new Map<string, Kept<State>>();

  function find(key: string, create: () => State): Kept<State> {
    return shown.get(key) ?? { key, state: create(), cards: 0 };
  }

  /** Returns what to call when the card leaves. Its successor arrives in the same drawing, but after that. */
  function show(kept: Kept<State>): () => void {
    shown.set(kept.key, kept);
    kept.stop ??= kept.state.start();
    kept.cards += 1;
    return () => {
      kept.cards -= 1;
      queueMicrotask(() => kept.cards === 0 && end(kept));
    };
  }

  function end(kept: Kept<State>) {
    kept.stop?.();
    kept.stop = undefined;
    if (shown.get(kept.key) === kept) shown.delete(kept.key);
  }

  return { find, show };
}

export function useKept<State extends Begun>(
  keeper: ReturnType<typeof createCardKeeper<State>>,
  key: string,
  create: () => State,
): State {
  const [kept] = useState(() => keeper.find(key, create));
  useEffect(() => keeper.show(kept), [keeper, kept]);
  return kept.state;
}
