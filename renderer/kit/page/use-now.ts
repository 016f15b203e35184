import { useEffect, useState } from 'react';

const TICK_MS = 1000;

/** The time, read again every second while `ticking`. Call it where the time is shown: each tick draws the caller. */
export function useNow(ticking: boolean): number {
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!ticking) return;
    let timer: ReturnType<typeof setTimeout>;
    // All clocks of the window tick together: two of one meeting would differ by a second.
    function tick() {
      const now = Date.now();
      setNow(now);
      timer = setTimeout(tick, TICK_MS - (now % TICK_MS));
    }
    tick();
    return () => clearTimeout(timer);
  }, [ticking]);
  return now;
}
