/*
 * Shows the count of days used so far, with a line of text and a progress bar towards the next
 * milestone. Text and bar are both worked out from the one `target`, so they agree.
 */
import { Icon } from '../../../kit/icons/icon.tsx';
import { t } from '../../../kit/translator.ts';
import { Rows, Section } from '../../rows/section.tsx';
import { type ActivitySummary, LIFETIME_MILESTONES } from '../statistics/summary.ts';
import { formatDuration } from '../statistics/texts.ts';
import styles from './activity-body.module.css';

/** How far it is to the next milestone. */
export function Lifetime({ summary: { lifetimeDays, lifetime } }: { summary: ActivitySummary }) {
  // The first milestone still ahead. Past the last one the count is its own target, which leaves 0
  // days to go and a full bar.
  const target = LIFETIME_MILESTONES.find((days) => days > lifetimeDays) ?? lifetimeDays;
  const left = target - lifetimeDays;
  const { recordedMs } = lifetime;
  const line = [
    ...(left > 0 ? [t('activity.lifetime.next', { count: left, target })] : []),
    ...(recordedMs > 0 ? [t('activity.lifetime.recorded', { duration: formatDuration(recordedMs) })] : []),
  ].join(' · ');
  // With 12 days and a milestone at 30, 18 are left and the bar stands at 40.
  const percent = Math.round(Math.min(1, lifetimeDays / target) * 100);

  return (
    <Section caption={t('activity.lifetime.title')}>
      <Rows>
        <div className={styles.lifetime}>
          <Icon name="noriva" />
          <div>
            <strong>{t('activity.lifetime.days', { count: lifetimeDays })}</strong>
            {line && <p>{line}</p>}
            <div
              className={styles.progress}
              role="progressbar"
              aria-label={t('activity.lifetime.title')}
              aria-valuenow={percent}
              aria-valuemin={0}
              aria-valuemax={100}
            >
              <span style={{ width: `${percent}%` }} />
            </div>
          </div>
        </div>
      </Rows>
    </Section>
  );
}
