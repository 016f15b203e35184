import { useCallback, useEffect, useState } from 'react';

const LOOK_MS = 500;

/** Whoever has the pointer or the keyboard at a notice is about to press what it offers. */
function isAtNotice(): boolean {
  return document.querySelector('[data-notice]:is(:hover, :focus-within)') !== null;
}

/** Ends a notice after its time, and not while somebody is at it. Answers how to call that off. */
export function endInTime(ms: number, end: () => void): () => void {
  let ending = setTimeout(look, ms);
  function look() {
    if (isAtNotice()) ending = setTimeout(look, LOOK_MS);
    else end();
  }
  return () => clearTimeout(ending);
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
    return endInTime(ms, () => setHeld(undefined));
  }, [held, goes, ms]);

  const set = useCallback((value?: Value) => setHeld(value === undefined ? undefined : { value }), []);
  return [held?.value, set];
}
