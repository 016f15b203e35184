/** Brings the caret to a draft's field from elsewhere in the window, also before that field is there. */
import { type RefObject, useEffect, useSyncExternalStore } from 'react';
import { createListeners } from './listeners.ts';

const awaiting = new Set<string>();
const { subscribe, notify } = createListeners();

export function bringCaret(key: string) {
  awaiting.add(key);
  notify();
}

export function useAwaitedCaret(key: string, field: RefObject<{ focus: () => void } | null>) {
  const isAwaited = useSyncExternalStore(subscribe, () => awaiting.has(key));
  useEffect(() => {
    if (!isAwaited) return;
    field.current?.focus();
    awaiting.delete(key);
    notify();
  }, [isAwaited, key, field]);
}
