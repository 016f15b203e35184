import { useCallback, useEffect, useState } from 'react';

/** A state that ends by itself. Each value that is set has the whole time, even the same one again. */
export function useExpiring<Value>(
  ms: number,
  /** One that doesn't pass stays until it is replaced or taken away. */
  passes: (value: Value) => boolean = () => true,
): [value: Value | undefined, set: (value?: Value) => void] {
  const [held, setHeld] = useState<{ value: Value }>();
  const goes = held !== undefined && passes(held.value);

  useEffect(() => {
    if (!held || !goes) return;
    const end = setTimeout(() => setHeld(undefined), ms);
    return () => clearTimeout(end);
  }, [held, goes, ms]);

  const set = useCallback((value?: Value) => setHeld(value === undefined ? undefined : { value }), []);
  return [held?.value, set];
}
