/** Times in a working life that is told from now on backwards. */
export interface Diary {
  now: number;
  /** A time of day, "10:30", on one of the last working days. The first is the one before today. */
  workday: (back: number, time: string) => number;
  minutesAgo: (minutes: number) => number;
  /** A day in front of or behind today, "2026-03-01". */
  day: (ahead: number) => string;
}

const MINUTE = 60 * 1000;

export function createDiary(now: number): Diary {
  return {
    now,
    minutesAgo: (minutes) => now - minutes * MINUTE,
    workday(back, time) {
      const date = new Date(now);
      for (let left = back; left > 0; ) {
        date.setDate(date.getDate() - 1);
        if (date.getDay() !== 0 && date.getDay() !== 6) left -= 1;
      }
      const [hours = 0, minutes = 0] = time.split(':').map(Number);
      return date.setHours(hours, minutes, 0, 0);
    },
    day(ahead) {
      const date = new Date(now);
      date.setDate(date.getDate() + ahead);
      return date.toLocaleDateString('sv-SE');
    },
  };
}

export function isoTime(instant: number): string {
  return new Date(instant).toISOString();
}
