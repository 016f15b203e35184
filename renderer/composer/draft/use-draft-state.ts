import { useMemo, useState } from 'react';
import { createStore, type Store, useStore } from '../../kit/data/store.ts';
import { followDraft } from './draft-store.ts';
import { sameAccountCheck } from './send-holds.ts';

interface DraftState<Value> {
  keyNow: () => string;
  isSameAccount: () => boolean;
  value: Value;
}

export function createDraftStates<Value>(): Store<readonly DraftState<Value>[]> {
  return createStore<readonly DraftState<Value>[]>([]);
}

/**
 * State that a composer has once for each draft. A page keeps its composer from chat to chat, and an upload in one
 * must neither lock the next nor tell its failure there: the setter stays with its draft, also under a new key.
 *
 * What is `shared` outlives the composer: who looks at another section while a message goes up must not find it there
 * as if it had never been sent, to be changed and sent once more.
 */
export function useDraftState<Value>(
  key: string,
  initial: Value,
  shared?: Store<readonly DraftState<Value>[]>,
): [Value, (value: Value) => void] {
  const [states] = useState(() => shared ?? createDraftStates<Value>());
  const set = useMemo(() => setterOf(states, key, initial), [states, key, initial]);
  const own = useStore(states).find(({ keyNow, isSameAccount }) => keyNow() === key && isSameAccount());
  return [own ? own.value : initial, set];
}

/** What it is told after its account has left is for nobody: the next one has drafts under the same keys. */
export function setterOf<Value>(states: Store<readonly DraftState<Value>[]>, key: string, initial: Value) {
  const [keyNow, isSameAccount] = [followDraft(key), sameAccountCheck()];
  return (value: Value) => {
    if (!isSameAccount()) return;
    const others = states.get().filter((other) => other.isSameAccount() && other.keyNow() !== keyNow());
    states.set(value === initial ? others : [...others, { keyNow, isSameAccount, value }]);
  };
}
