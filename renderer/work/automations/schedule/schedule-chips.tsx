/*
 * Lets a schedule be edited as a sentence: first the repeat, then a day if the repeat needs one,
 * then a time. No draft is kept here: each chooser reports the one field it changed, for the
 * caller to merge and pass back in. Below the sentence come the notes that the draft, the task and
 * the number of open automations call for. Having a task or not is what tells an existing
 * automation from a new one.
 */
import type { ReactNode } from 'react';
import type { AutomationTask } from '../../../../main/agents/automations/automation.ts';
import { t } from '../../../kit/translator.ts';
import { MAX_OPEN_AUTOMATIONS } from '../automation-records.ts';
import { LIMIT_REACHED } from '../automation-words.ts';
import { ChoiceChip, ClockChip } from './chip-fields.tsx';
import styles from './schedule-chips.module.css';
import { isPastTiming, type ScheduleDraft, WEEKDAYS } from './schedule-draft.ts';
import { ordinal, PAST_TIME, REPEATS, weekdayName } from './schedule-words.ts';
import { isDeviceZone } from './wall-clock.ts';

interface ScheduleChipsProps {
  draft: ScheduleDraft;
  /**
   * The draft before any edit, against which isPastTiming tells whether the timing was changed.
   */
  start: ScheduleDraft;
  zone: string;
  /** None while it is new. */
  task?: AutomationTask;
  preset?: 'after-session';
  openAutomations: number;
  onChange: (changed: Partial<ScheduleDraft>) => void;
}

/**
 * Every month has this many days, so the note about months appears from day 29 on, and not for day
 * 28.
 */
const SHORTEST_MONTH = 28;

/** A schedule as a sentence of choosers: every week, on Friday, at five. */
export function ScheduleChips(props: ScheduleChipsProps) {
  const { draft, start, zone, task, preset, openAutomations, onChange } = props;
  const { repeat } = draft;
  // Being full closes just the after-session choice; the timed repeats can still be chosen.
  const isFull = openAutomations >= MAX_OPEN_AUTOMATIONS;
  // An existing one-time task set for 09:00 and opened at 10:00 the same day brings no warning
  // while it is untouched. Moved to 09:30 it does, and so does a new draft for 09:00, which counts
  // as changed from the start.
  const isPast = isPastTiming(draft, start, zone, task !== undefined);
  return (
    <div className={styles.schedule}>
      {task?.trigger ? (
        <p>{t('automations.runs-after-session')}</p>
      ) : (
        <div className={styles.chips}>
          <ChoiceChip
            label={t('automations.repeat')}
            value={repeat}
            choices={task ? TIMED_REPEATS : isFull ? REPEATS_WHILE_FULL : REPEATS}
            onChange={(repeat) => onChange({ repeat })}
          />
          <DayChip draft={draft} isPast={isPast} onChange={onChange} />
          {repeat !== 'after-session' && (
            <Phrase word={t('automations.word.at')}>
              <ClockChip
                type="time"
                label={t('automations.time')}
                value={draft.time}
                invalid={isPast}
                onChange={(time) => onChange({ time })}
              />
            </Phrase>
          )}
        </div>
      )}
      {repeat === 'after-session' && !task?.trigger && <p>{t('automations.after-session-note')}</p>}
      {preset && isFull && !task && <p>{LIMIT_REACHED}</p>}
      {isPast && <p role="alert">{PAST_TIME}</p>}
      {repeat === 'monthly' && draft.day > SHORTEST_MONTH && <p>{t('automations.monthly-note')}</p>}
      {task && !isDeviceZone(task.timezone) && (
        <p>{t('automations.timezone-note', { timezone: task.timezone })}</p>
      )}
    </div>
  );
}

/**
 * An existing timed task isn't offered a switch to running after sessions. The list is read only
 * when the component renders, so it may stand below it.
 */
const TIMED_REPEATS = REPEATS.filter(({ value }) => value !== 'after-session');

/**
 * The choice stays in the list though it is disabled, so a draft that already has this repeat
 * still finds its label, now with the limit in it.
 */
const REPEATS_WHILE_FULL = REPEATS.map(({ value, label }) =>
  value === 'after-session'
    ? { value, label: t('automations.repeat-full', { label, max: MAX_OPEN_AUTOMATIONS }), disabled: true }
    : { value, label },
);

type DayChipProps = Pick<ScheduleChipsProps, 'draft' | 'onChange'> & { isPast: boolean };

function DayChip({ draft, isPast, onChange }: DayChipProps) {
  // Only three repeats have a day to choose. Daily, after-session and custom fall through to
  // nothing.
  switch (draft.repeat) {
    // The date is marked invalid together with the time, since changing either can bring the run
    // out of the past.
    case 'once':
      return (
        <Phrase word={t('automations.word.on')}>
          <ClockChip
            type="date"
            label={t('automations.date')}
            value={draft.date}
            invalid={isPast}
            onChange={(date) => onChange({ date })}
          />
        </Phrase>
      );
    // The names go by position, so weekdayName has to count in the order of WEEKDAYS, from Monday
    // at 0: "fri" is index 4.
    case 'weekly':
      return (
        <Phrase word={t('automations.word.on')}>
          <ChoiceChip
            label={t('automations.weekday')}
            value={draft.weekday}
            choices={WEEKDAYS.map((value, index) => ({ value, label: weekdayName(index) }))}
            onChange={(weekday) => onChange({ weekday })}
          />
        </Phrase>
      );
    // Offers 1 to 31 whatever the month. ChoiceChip hands back the value of the choice itself and
    // not the text of the option, so the day stays a number.
    case 'monthly':
      return (
        <Phrase word={t('automations.word.on-the')}>
          <ChoiceChip
            label={t('automations.day-of-month')}
            value={draft.day}
            choices={Array.from({ length: 31 }, (_, index) => ({
              value: index + 1,
              label: ordinal(index + 1),
            }))}
            onChange={(day) => onChange({ day })}
          />
        </Phrase>
      );
    default:
      return null;
  }
}

/** A word and its chooser go to the next line together. */
function Phrase({ word, children }: { word: string; children: ReactNode }) {
  return (
    <span className={styles.phrase}>
      {word}
      {children}
    </span>
  );
}
