import { useEffect, useState } from 'react';

const TICK_MS = 1000;

/** The time, read again every second while `ticking`. Call it where the time is shown: each tick draws the caller. */
export function useNow(ticking: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!ticking) return;
    // A clock that stood still for long would show its old time for another second.
    setNow((last) => (Math.abs(Date.now() - last) < TICK_MS ? last : Date.now()));
    const timer = setInterval(() => setNow(Date.now()), TICK_MS);
    return () => clearInterval(timer);
  }, [ticking]);
  return now;
}
