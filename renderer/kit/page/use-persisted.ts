import { useEffect, useEffectEvent, useState } from 'react';

type Test<Value> = (value: unknown) => value is Value;

/**
 * A small choice that only the pages care about. It outlives the window, and every main window follows it. What is
 * stored may be of another version: a value that the test doesn't know is the fallback.
 */
export function usePersisted<Value>(
  key: string,
  fallback: Value,
  isValue: Test<Value>,
): [value: Value, set: (value: Value) => void] {
  const [held, setHeld] = useState(() => ({ key, value: read(key, isValue) }));
  const current = held.key === key ? held : { key, value: read(key, isValue) };
  if (current !== held) setHeld(current);

  const take = useEffectEvent((text: string | null) => {
    const value = parse(text, isValue);
    if (value !== undefined) setHeld({ key, value });
  });
  useEffect(() => {
    const follow = (event: StorageEvent) => {
      if (event.key === key) take(event.newValue);
    };
    window.addEventListener('storage', follow);
    return () => window.removeEventListener('storage', follow);
  }, [key]);

  function set(value: Value) {
    setHeld({ key, value });
    try {
      localStorage.setItem(key, JSON.stringify(value));
    } catch {
      // It then holds for this screen only.
    }
  }
  return [current.value === undefined ? fallback : current.value, set];
}

function read<Value>(key: string, isValue: Test<Value>): Value | undefined {
  try {
    return parse(localStorage.getItem(key), isValue);
  } catch {
    return undefined;
  }
}

/** A text that is no JSON, or holds no such value, says nothing. */
export function parse<Value>(text: string | null, isValue: Test<Value>): Value | undefined {
  try {
    const value: unknown = JSON.parse(text ?? 'null');
    return isValue(value) ? value : undefined;
  } catch {
    return undefined;
  }
}
