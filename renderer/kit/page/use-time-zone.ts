import { useEffect, useState } from 'react';
import { useApi } from '../api.tsx';

const timeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone;

/**
 * Where the computer is. A person closes it in one place and opens it in another: their window is still there then, and
 * has to be drawn anew. The core isn't told by the system, and hears it here.
 */
export function useTimeZone(): string {
  const { app } = useApi();
  const [zone, setZone] = useState(timeZone);
  useEffect(() => {
    const look = () => setZone(timeZone());
    addEventListener('focus', look);
    document.addEventListener('visibilitychange', look);
    return () => {
      removeEventListener('focus', look);
      document.removeEventListener('visibilitychange', look);
    };
  }, []);
  useEffect(() => {
    app.setTimeZone(zone).catch(() => {});
  }, [app, zone]);
  return zone;
}
