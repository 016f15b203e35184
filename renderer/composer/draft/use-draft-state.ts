import { useMemo, useState } from 'react';
import { followDraft } from './draft-store.ts';

/**
 * State that a composer has once for each draft. A page keeps its composer from chat to chat, and an upload in one
 * must neither lock the next nor tell its failure there: the setter stays with its draft, also under a new key.
 */
export function useDraftState<Value>(key: string, initial: Value): [Value, (value: Value) => void] {
  const [kept, setKept] = useState<readonly { keyNow: () => string; value: Value }[]>([]);
  const set = useMemo(() => {
    const keyNow = followDraft(key);
    return (value: Value) =>
      setKept((all) => [...all.filter((other) => other.keyNow() !== keyNow()), { keyNow, value }]);
  }, [key]);
  return [kept.find(({ keyNow }) => keyNow() === key)?.value ?? initial, set];
}
