import { useEffect, useState } from 'react';

/**
 * A date of today, another one from each midnight on. The timer stands still while the computer sleeps: a midnight
 * that it slept through is noticed when somebody comes back to it, or something new is drawn.
 */
export function useToday(): Date {
  const [today, setToday] = useState(() => new Date());
  if (isOver(today)) setToday(new Date());
  useEffect(() => {
    const turn = () => setToday(new Date());
    const look = () => {
      if (isOver(today)) turn();
    };
    const end = setTimeout(turn, untilMidnight(today, Date.now()));
    window.addEventListener('focus', look);
    document.addEventListener('visibilitychange', look);
    return () => {
      clearTimeout(end);
      window.removeEventListener('focus', look);
      document.removeEventListener('visibilitychange', look);
    };
  }, [today]);
  return today;
}

const isOver = (day: Date) => new Date().toDateString() !== day.toDateString();

/** At least a moment: the clock may stand a little before the midnight that a timer was set for. */
export function untilMidnight(day: Date, now: number): number {
  const midnight = new Date(day.getFullYear(), day.getMonth(), day.getDate() + 1).getTime();
  return Math.max(1, midnight - now);
}
