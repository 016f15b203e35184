/** Where this computer is, by the name that calendars use. */
export const timeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone;

/**
 * The computer was carried into this zone: from here on all clock times of this process are of it. Programs that are
 * started from here inherit no TZ: they would stay in that zone for good, and many on Windows can't read its name.
 */
export function setTimeZone(zone: string): void {
  if (zone === timeZone()) return;
  const isGiven = process.env.TZ !== undefined;
  process.env.TZ = zone;
  // Each change of it has the zone looked up anew.
  if (!isGiven) delete process.env.TZ;
}

export function isTimeZone(zone: unknown): zone is string {
  try {
    return typeof zone === 'string' && Intl.DateTimeFormat('en', { timeZone: zone }) !== undefined;
  } catch {
    return false;
  }
}
