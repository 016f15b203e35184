import { useCallback, useEffect, useState } from 'react';

const LOOK_MS = 500;

/** Whoever has the pointer or the keyboard at a notice is about to press what it offers. */
function isAtNotice(): boolean {
  return document.querySelector('[data-page-notice]:is(:hover, :focus-within)') !== null;
}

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
    let ending = setTimeout(end, ms);
    function end() {
      if (isAtNotice()) ending = setTimeout(end, LOOK_MS);
      else setHeld(undefined);
    }
    return () => clearTimeout(ending);
  }, [held, goes, ms]);

  const set = useCallback((value?: Value) => setHeld(value === undefined ? undefined : { value }), []);
  return [held?.value, set];
}
