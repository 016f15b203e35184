import { useEffect, useState } from 'react';

/** A date of today, another one from each midnight on. */
export function useToday(): Date {
  const [today, setToday] = useState(() => new Date());
  useEffect(() => {
    const end = setTimeout(() => setToday(new Date()), untilMidnight(today, Date.now()));
    return () => clearTimeout(end);
  }, [today]);
  return today;
}

/** At least a moment: the clock may stand a little before the midnight that a timer was set for. */
export function untilMidnight(day: Date, now: number): number {
  const midnight = new Date(day.getFullYear(), day.getMonth(), day.getDate() + 1).getTime();
  return Math.max(1, midnight - now);
}
