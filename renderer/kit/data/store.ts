import { useSyncExternalStore } from 'react';

/** One value for the whole window, held outside the components. Who draws it is told when it is replaced. */
export interface Store<Value> {
  get: () => Value;
  set: (value: Value) => void;
  /** Replaces it without telling anyone. */
  put: (value: Value) => void;
  subscribe: (listener: () => void) => () => void;
}

export function createStore<Value>(first: Value): Store<Value> {
  const listeners = new Set<() => void>();
  let current = first;
  const put = (value: Value) => {
    current = value;
  };
  return {
    get: () => current,
    put,
    set(value) {
      put(value);
      for (const listener of [...listeners]) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

export function useStore<Value>({ subscribe, get }: Store<Value>): Value {
  return useSyncExternalStore(subscribe, get, get);
}
