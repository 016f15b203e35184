/** Text that arrives in lumps is let out evenly, so that it reads as being written. */
import { useEffect, useRef, useState } from 'react';

const PACE_MS = 240;
const TICK_MS = PACE_MS / 8;

export function usePacedText(text: string): string {
  const { length } = text;
  const [count, setCount] = useState(0);
  const shown = useRef(0);

  useEffect(() => {
    const changedAt = performance.now();
    const from = Math.min(shown.current, length);
    function show(next: number) {
      shown.current = next;
      setCount(next);
    }
    show(from);
    if (from === length) return;
    const timer = setInterval(() => {
      show(pacedCount(from, length, performance.now() - changedAt));
      if (shown.current === length) clearInterval(timer);
    }, TICK_MS);
    return () => clearInterval(timer);
  }, [length]);

  return wholeCharacters(text, count);
}

export function pacedCount(from: number, to: number, elapsedMs: number): number {
  return from + Math.ceil((to - from) * Math.min(1, elapsedMs / PACE_MS));
}

/** Never the first half of a character alone. */
export function wholeCharacters(text: string, count: number): string {
  const start = text.slice(0, count);
  return /[\uD800-\uDBFF]/.test(start.slice(-1)) ? start.slice(0, -1) : start;
}
