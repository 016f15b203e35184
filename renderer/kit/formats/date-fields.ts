/**
 * The dates and clock times that screens show, each as a set of fields that the window's language puts in its own
 * order.
 */
import { bridge } from '../bridge.ts';
import { language } from '../translator.ts';

const DAY = { month: 'short', day: 'numeric' } as const;
const CLOCK = { hour: 'numeric', minute: '2-digit' } as const;

/** A clock time as this computer shows it, whatever the language's habit is. */
export const systemClock = fields({ ...CLOCK, hourCycle: bridge.hourCycle });
/** A clock time that somebody chose for a to-do: as the language writes it. */
export const plainClock = fields(CLOCK);
export const weekday = fields({ weekday: 'short' });
export const monthDay = fields(DAY);
export const monthDayYear = fields({ ...DAY, year: 'numeric' });
export const monthDayClock = fields({ ...DAY, ...CLOCK });
export const weekdayMonthDay = fields({ ...DAY, weekday: 'short' });
export const weekdayMonthDayYear = fields({ ...DAY, weekday: 'short', year: 'numeric' });
/** In a calendar: its head, a column's head, and what a day is called in full. */
export const monthYear = fields({ month: 'long', year: 'numeric' });
export const narrowWeekday = fields({ weekday: 'narrow' });
export const longDay = fields({ weekday: 'long', month: 'long', day: 'numeric' });

/** The first formatters of a language take milliseconds to make: no page makes one that it doesn't show. */
function fields(shown: Intl.DateTimeFormatOptions): (moment: Date | number) => string {
  let format: Intl.DateTimeFormat | undefined;
  return (moment) => {
    if (Number.isNaN(new Date(moment).getTime())) return '';
    format ??= new Intl.DateTimeFormat(language, shown);
    return format.format(moment);
  };
}
