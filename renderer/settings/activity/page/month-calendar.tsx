/*
 * Lays a month out as a table of weeks and marks the used days and today. It keeps no state: the
 * month comes in as props, and the two buttons call back to ask for another. `weeksOf` turns the
 * first weekday and the month's length into rows of seven numbers, where 0 makes an empty cell.
 */
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { dayOfWeek, monthYear, shortWeekday } from '../../../kit/formats/date-fields.ts';
import { t } from '../../../kit/translator.ts';
import { daysIn } from '../statistics/month.ts';
import styles from './month-calendar.module.css';

interface MonthCalendarProps {
  year: number;
  /** From 0. */
  month: number;
  /**
   * Days of the month from 1. A 0 in here would mark the blank cells as used.
   */
  usedDays: readonly number[];
  today: Date;
  canGoBack: boolean;
  canGoForward: boolean;
  onPrevious: () => void;
  onNext: () => void;
}

/**
 * Columns count from 0 as `getDay` does, so the first one is Sunday. Headings and cells both run
 * over this list and stay in line.
 */
const WEEK = [0, 1, 2, 3, 4, 5, 6];

/** A month with a dot under each day that was used. */
export function MonthCalendar(props: MonthCalendarProps) {
  const { year, month, usedDays, today, canGoBack, canGoForward, onPrevious, onNext } = props;
  const first = new Date(year, month, 1);
  const name = monthYear(first);
  const isNow = today.getFullYear() === year && today.getMonth() === month;
  return (
    <div className={styles.calendar}>
      <header>
        <IconButton
          small
          icon="chevronLeft"
          label={t('activity.month.previous')}
          disabled={!canGoBack}
          onClick={onPrevious}
        />
        <h3 aria-live="polite">{name}</h3>
        <IconButton
          small
          icon="chevronRight"
          label={t('activity.month.next')}
          disabled={!canGoForward}
          onClick={onNext}
        />
      </header>
      <table aria-label={name}>
        <thead>
          <tr>
            {WEEK.map((place) => (
              <th key={place} scope="col">
                {shortWeekday(dayOfWeek(place))}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {weeksOf(first.getDay(), daysIn(year, month)).map((week) => (
            <tr key={week.find(Boolean)}>
              {week.map((day, place) => (
                <td
                  // biome-ignore lint/suspicious/noArrayIndexKey: a cell is its place
                  key={place}
                  data-used={usedDays.includes(day) || undefined}
                  aria-current={isNow && day === today.getDate() ? 'date' : undefined}
                >
                  {day > 0 && <span>{day}</span>}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}

/** The days of each week; 0 for what belongs to another month. */
function weeksOf(firstWeekday: number, days: number): number[][] {
  // The blanks before the 1st count too: 31 days from a Saturday need ceil(37 / 7) = 6 rows, 28
  // days from a Sunday need 4.
  const weeks = Math.ceil((firstWeekday + days) / 7);
  return Array.from({ length: weeks }, (_, week) =>
    WEEK.map((place) => {
      // If the 1st is a Wednesday (3), place 3 of the first week gives 1 and place 0 gives −2,
      // which becomes 0.
      const day = week * 7 + place - firstWeekday + 1;
      return day > 0 && day <= days ? day : 0;
    }),
  );
}
