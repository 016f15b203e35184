/** Where this computer is, by the name that calendars use. */
export const timeZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone;

/** From here on all clock times of this process are of this zone. */
export function setTimeZone(zone: string): void {
  if (zone !== timeZone()) process.env.TZ = zone;
}

export function isTimeZone(zone: unknown): zone is string {
  try {
    return typeof zone === 'string' && Intl.DateTimeFormat('en', { timeZone: zone }) !== undefined;
  } catch {
    return false;
  }
}
