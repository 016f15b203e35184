/*
 * Offers a due day in three ways: quick suggestions, a month calendar and a choice that clears it.
 * All three end in the same `onPick`, with a day as a string or null for none. The picked day
 * isn't kept here, so a new mark shows only once the parent passes the day back as `due`; the
 * calendar remembers just the month it shows.
 */
import { useState } from 'react';
import { IconButton } from '../../../kit/controls/icon-button.tsx';
import { dayOfWeek, longDay, monthYear, narrowWeekday } from '../../../kit/formats/date-fields.ts';
import { dateOf, dayOf, monthGrid, quickDays } from '../../../kit/formats/due-day.ts';
import { useToday } from '../../../kit/page/use-today.ts';
import { t } from '../../../kit/translator.ts';
import { Choice } from './choice.tsx';
import styles from './due-picker.module.css';

interface DuePickerProps {
  /** The day that holds now. */
  due?: string;
  /** Null for no due date. */
  onPick: (day: string | null) => void;
}

export function DuePicker({ due, onPick }: DuePickerProps) {
  return (
    <div className={styles.picker}>
      <div>
        {quickDays(useToday()).map(({ label, day, hint }) => (
          <Choice key={label} label={label} hint={hint} on={day === due} onPick={() => onPick(day)} />
        ))}
      </div>
      <Calendar due={due} onPick={onPick} />
      <Choice label={t('todos.no-due-date')} onPick={() => onPick(null)} />
    </div>
  );
}

const WEEK = [0, 1, 2, 3, 4, 5, 6];

function Calendar({ due, onPick }: { due?: string; onPick: (day: string) => void }) {
  const today = dayOf(useToday());
  // Worked out on mount only: the month of the due day, or the current one where there is no due
  // day or it can't be read. A later change of `due` doesn't turn the page.
  const [shown, setShown] = useState(() => (due && dateOf(due)) || new Date());
  const [year, month] = [shown.getFullYear(), shown.getMonth()];
  // Day 1 matters: 31 January moved on by a month would overflow into March. Date carries over the
  // year by itself, so month 11 plus 1 is January of the next.
  const turn = (by: number) => setShown(new Date(year, month + by, 1));

  return (
    <section className={styles.calendar} aria-label={monthYear(shown)}>
      <header>
        <strong aria-live="polite">{monthYear(shown)}</strong>
        <IconButton icon="chevronLeft" label={t('todos.previous-month')} small onClick={() => turn(-1)} />
        <IconButton icon="chevronRight" label={t('todos.next-month')} small onClick={() => turn(1)} />
      </header>
      <div className={styles.days}>
        {WEEK.map((place) => (
          <small key={place} aria-hidden="true">
            {narrowWeekday(dayOfWeek(place))}
          </small>
        ))}
        {monthGrid(year, month).map((date, cell) => {
          // biome-ignore lint/suspicious/noArrayIndexKey: the cells before the first day are all alike
          if (date === undefined) return <span key={`blank-${cell}`} />;
          const midnight = new Date(year, month, date);
          const day = dayOf(midnight);
          // The first match wins, so a due day that is today or past is still marked as due. Days
          // are compared as strings, which needs `dayOf` to keep them in an order that sorts by
          // date.
          const mark = day === due ? 'due' : day === today ? 'today' : day < today ? 'past' : undefined;
          return (
            <button
              key={day}
              type="button"
              data-mark={mark}
              aria-label={longDay(midnight)}
              aria-pressed={day === due}
              aria-current={day === today ? 'date' : undefined}
              onClick={() => onPick(day)}
            >
              {date}
            </button>
          );
        })}
      </div>
    </section>
  );
}
