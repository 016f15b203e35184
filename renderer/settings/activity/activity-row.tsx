import { ACTIVITY_STREAKS } from '../../../main/account/feature-flags.ts';
import { useExperiments } from '../../kit/status/experiments.ts';
import { t } from '../../kit/translator.ts';
import { PushRow } from '../rows/row.tsx';
import { Rows, Section } from '../rows/section.tsx';
import styles from './activity-row.module.css';
import type { WeekDay } from './statistics/summary.ts';
import { useActivity } from './statistics/use-activity.ts';

/** The way to the activity page, once there is something to see there. */
export function ActivityRow({ onOpen }: { onOpen: () => void }) {
  const { flags } = useExperiments();
  return flags[ACTIVITY_STREAKS] === true ? <ActivityCard onOpen={onOpen} /> : null;
}

function ActivityCard({ onOpen }: { onOpen: () => void }) {
  const summary = useActivity()?.summary;
  if (!summary?.cardEligible) return null;
  const { lifetimeDays, lifetime, week } = summary;
  return (
    <Section label={t('activity.title')}>
      <Rows>
        <PushRow
          title={t('activity.card.days', { count: lifetimeDays })}
          detail={t('activity.card.gains', { count: lifetime.ideas })}
          trailing={<WeekDots week={week} />}
          onOpen={onOpen}
        />
      </Rows>
    </Section>
  );
}

function WeekDots({ week }: { week: readonly WeekDay[] }) {
  return (
    <span className={styles.week} role="img" aria-label={t('ui.this-week')}>
      {week.map((day) => (
        <i key={day.date.getTime()} className={dotClass(day)} data-today={day.isToday || undefined} />
      ))}
    </span>
  );
}

function dotClass({ used, isToday, isWeekend }: WeekDay): string | undefined {
  if (used) return styles.used;
  if (isToday) return styles.begun;
  return isWeekend ? styles.rest : undefined;
}
