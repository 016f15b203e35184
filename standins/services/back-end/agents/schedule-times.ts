/** When a schedule is due: its clock times are meant in a time zone of their own. */
const DAY = 24 * 60 * 60 * 1000;
const WEEKDAYS = ['sun', 'mon', 'tue', 'wed', 'thu', 'fri', 'sat'];

/** The moment at which clocks in a zone show a time such as "2026-03-01T09:00:00". */
export function instantOf(wallClock: string, zone: string): number {
  const wanted = Date.parse(`${wallClock}Z`);
  // The second look takes a change of the clocks between the first guess and the time itself into account.
  const guess = wanted - offsetAt(wanted, zone);
  return wanted - offsetAt(guess, zone);
}

function offsetAt(instant: number, zone: string): number {
  const shown = new Date(instant).toLocaleString('sv-SE', { timeZone: zone });
  return Date.parse(`${shown.replace(' ', 'T')}Z`) - Math.floor(instant / 1000) * 1000;
}

/** The next time of "daily:09:00", "weekly:fri:17:30" or "monthly:1:08:00". */
export function nextTime(rule: string, zone: string, now: number): number | undefined {
  const [, repeat, on, time] = /^(daily|weekly|monthly):(?:(\w+):)?(\d\d:\d\d)$/.exec(rule) ?? [];
  if (!time) return undefined;
  for (let day = -1; day <= 62; day += 1) {
    const date = new Date(now + day * DAY);
    const isDay =
      repeat === 'daily' ||
      on === (repeat === 'weekly' ? WEEKDAYS[date.getUTCDay()] : String(date.getUTCDate()));
    const instant = instantOf(`${date.toISOString().slice(0, 10)}T${time}:00`, zone);
    if (isDay && instant > now) return instant;
  }
}
