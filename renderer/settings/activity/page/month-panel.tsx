/*
 * Shows a month that `buildMonth` has added up: four tiles with totals, a strip with one bar per
 * day, and a foot that names the fullest day. The fullest day also sets the scale of the bars, so
 * heights compare days within a month, not between months.
 */
import { weekdayMonthDay } from '../../../kit/formats/date-fields.ts';
import { t } from '../../../kit/translator.ts';
import type { MonthView } from '../statistics/month.ts';
import { formatDuration } from '../statistics/texts.ts';
import { dailyBarHeight } from './daily-bar-height.ts';
import styles from './month-panel.module.css';

interface MonthPanelProps {
  year: number;
  /** From 0. */
  month: number;
  view: MonthView;
  /**
   * Comes beside `view`, which holds no to-dos. The tile shows it as given, whichever month is on
   * display.
   */
  doneThisWeek: number;
}

/** The figures of one month, and how much was recorded on each of its days. */
export function MonthPanel({ year, month, view, doneThisWeek }: MonthPanelProps) {
  const { daily, fullest, totals } = view;
  const { recordedMs, recordings, voice, usedDays, weekendDaysUsed } = totals;
  // Stays undefined in a month without recorded time, and the foot then leaves its first half
  // empty.
  const fullestDay = fullest && {
    date: weekdayMonthDay(new Date(year, month, fullest.day)),
    duration: formatDuration(fullest.recordedMs),
  };
  return (
    <div className={styles.panel}>
      <dl className={styles.tiles}>
        <Tile
          accent
          label={t('activity.totals.recorded')}
          value={formatDuration(recordedMs)}
          caption={t('activity.totals.recordings', { count: recordings })}
        />
        <Tile
          label={t('activity.totals.talked')}
          value={String(voice)}
          caption={t('activity.totals.times', { count: voice })}
        />
        <Tile
          label={t('activity.totals.days')}
          value={String(usedDays)}
          caption={
            weekendDaysUsed > 0 ? t('activity.totals.weekend-days', { count: weekendDaysUsed }) : undefined
          }
        />
        <Tile
          label={t('activity.totals.todos')}
          value={String(doneThisWeek)}
          caption={t('activity.totals.todos-caption')}
        />
      </dl>
      <figure className={styles.daily}>
        <figcaption>{t('activity.totals.daily')}</figcaption>
        <div className={styles.bars} aria-hidden="true">
          {daily.map(({ used, recordedMs: ms }, place) => {
            // Used without recorded time, such as a day with voice alone. It gets no height here,
            // so the style sheet shapes it, while an unused day gets the 2 pixel stub. With a
            // fullest day of 2 hours, 30 minutes give 0.25 × 48 = 12 pixels. Where nothing was
            // recorded `dailyBarHeight` returns before it divides, so the fallback of 0 does no
            // harm.
            const isDot = used && ms === 0;
            return (
              <i
                // biome-ignore lint/suspicious/noArrayIndexKey: a day is its place
                key={place}
                data-day={isDot ? 'used' : ms > 0 ? 'recorded' : undefined}
                style={isDot ? undefined : { height: dailyBarHeight(ms, fullest?.recordedMs ?? 0) }}
              />
            );
          })}
        </div>
        <p className={styles.foot}>
          <span>{fullestDay && t('activity.totals.fullest', fullestDay)}</span>
          <span>{`1–${daily.length}`}</span>
        </p>
      </figure>
    </div>
  );
}

interface TileProps {
  label: string;
  value: string;
  caption?: string;
  /**
   * When false the attribute is left out altogether, so a style may ask for its mere presence.
   */
  accent?: boolean;
}

function Tile({ label, value, caption, accent }: TileProps) {
  return (
    <div className={styles.tile}>
      <dt>{label}</dt>
      <dd data-accent={accent || undefined}>{value}</dd>
      {caption && <dd className={styles.caption}>{caption}</dd>}
    </div>
  );
}
