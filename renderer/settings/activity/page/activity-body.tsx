import { useMemo, useState } from 'react';
import type { DayStats } from '../../../../main/library/records/day-stats.ts';
import { t } from '../../../kit/translator.ts';
import { Note, Section } from '../../rows/section.tsx';
import { countDoneThisWeek } from '../statistics/done-todos.ts';
import { buildMonth } from '../statistics/month.ts';
import type { ActivitySummary } from '../statistics/summary.ts';
import { useDoneTodos } from '../statistics/use-activity.ts';
import styles from './activity-body.module.css';
import { Hero } from './hero.tsx';
import { Lifetime } from './lifetime.tsx';
import { MonthCalendar } from './month-calendar.tsx';
import { MonthPanel } from './month-panel.tsx';

interface ActivityBodyProps {
  stats: DayStats;
  summary: ActivitySummary;
  /** Its midnight. */
  today: number;
}

export function ActivityBody({ stats, summary, today }: ActivityBodyProps) {
  const done = useDoneTodos();
  const now = new Date(today);
  /** In months from this one. */
  const [offset, setOffset] = useState(0);
  const firstOffset = summary.firstDay ? monthsBetween(now, summary.firstDay) : 0;
  const shown = new Date(now.getFullYear(), now.getMonth() + offset, 1);
  const [year, month] = [shown.getFullYear(), shown.getMonth()];
  const view = useMemo(() => buildMonth(stats, year, month), [stats, year, month]);

  return (
    <div className={styles.page} data-wide-page>
      <div className={styles.top}>
        <Hero summary={summary} today={today} />
        <div className={styles.month}>
          <MonthCalendar
            year={year}
            month={month}
            usedDays={view.usedDays}
            today={now}
            canGoBack={offset > firstOffset}
            canGoForward={offset < 0}
            onPrevious={() => setOffset(Math.max(firstOffset, offset - 1))}
            onNext={() => setOffset(Math.min(0, offset + 1))}
          />
          <Note>{t('activity.month.footnote')}</Note>
        </div>
      </div>
      <Section caption={t('activity.totals.title')}>
        <MonthPanel year={year} month={month} view={view} doneThisWeek={countDoneThisWeek(done, today)} />
      </Section>
      <Lifetime summary={summary} />
    </div>
  );
}

function monthsBetween(from: Date, to: Date): number {
  return (to.getFullYear() - from.getFullYear()) * 12 + to.getMonth() - from.getMonth();
}
