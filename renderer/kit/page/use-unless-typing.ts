/**
 * A change that comes by itself must not take away the field in which somebody types, or their next words go nowhere:
 * the part of the page around it stays as it is until they pause.
 */
import { useEffect, useState } from 'react';
import { isWriting } from './writing.ts';

const PAUSE_MS = 5_000;
const LOOK_MS = 250;

let typedAt = Number.NEGATIVE_INFINITY;
const noteTyping = () => {
  typedAt = performance.now();
};
const isTyping = () => isWriting() && performance.now() - typedAt < PAUSE_MS;

/** Answers the newest value, or the one before for as long as somebody types. */
export function useUnlessTyping<Value>(value: Value): Value {
  const [shown, setShown] = useState(value);
  const stays = shown !== value && isTyping();
  if (shown !== value && !stays) setShown(value);

  useEffect(() => window.addEventListener('input', noteTyping, true), []);
  useEffect(() => {
    if (!stays) return;
    const look = setInterval(() => isTyping() || setShown(value), LOOK_MS);
    return () => clearInterval(look);
  }, [stays, value]);

  return stays ? shown : value;
}
