import { useEffect, useReducer } from 'react';

/** A longer wait would overflow the timer, which then fires at once. */
const LONGEST_WAIT_MS = 2 ** 31 - 1;

/** Draws the caller again at that time. Answers a number that changes whenever it has. */
export function useRedrawAt(time: number | undefined): number {
  const [redraws, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (time === undefined) return;
    // A timer may fire a moment early, and would find nothing changed.
    const wait = () => setTimeout(wake, Math.min(time - Date.now(), LONGEST_WAIT_MS));
    const wake = () => {
      if (Date.now() < time) timer = wait();
      else redraw();
    };
    let timer = wait();
    return () => clearTimeout(timer);
  }, [time]);
  return redraws;
}
