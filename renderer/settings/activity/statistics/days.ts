/** Calendar days as the user lives them. A step is always one day, whether it has 23, 24 or 25 hours. */

export function dateOfKey(key: number): Date {
  return new Date(Math.floor(key / 10_000), (Math.floor(key / 100) % 100) - 1, key % 100);
}

export function startOfDay(date: Date): Date {
  return addDays(date, 0);
}

export function addDays(date: Date, days: number): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days);
}

export function isWeekend(date: Date): boolean {
  return date.getDay() % 6 === 0;
}

/** The Monday of its week. */
export function startOfWeek(date: Date): Date {
  return addDays(date, -((date.getDay() + 6) % 7));
}
