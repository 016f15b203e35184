/*
 * Sets the ring of recent days, one highlight and three lifetime figures side by side from a
 * single summary. The ring draws `recent`, but the number in its middle and the figures below
 * count the whole lifetime, so the two need not agree. The share button gets the same summary and
 * `today`, and is there once a recent day was used.
 */
import { t } from '../../../kit/translator.ts';
import { ShareButton } from '../recap/share-button.tsx';
import type { ActivitySummary } from '../statistics/summary.ts';
import { formatHours, highlightOf } from '../statistics/texts.ts';
import { DaysRing } from './days-ring.tsx';
import styles from './hero.module.css';

/** The last thirty days at a glance, and all that came of all days. */
export function Hero({ summary, today }: { summary: ActivitySummary; today: number }) {
  const { recent, lifetimeDays, lifetime } = summary;
  // Empty when there is nothing to tell, and then the paragraph is left out.
  const highlight = highlightOf(summary);
  return (
    <section className={styles.hero} aria-label={t('activity.title')}>
      <DaysRing days={recent.days}>
        <strong>{lifetimeDays}</strong>
        <span>{t('activity.hero.days-caption', { count: lifetimeDays })}</span>
      </DaysRing>
      {highlight && <p className={styles.highlight}>{highlight}</p>}
      <dl className={styles.figures}>
        <Figure value={String(lifetime.ideas)} label={t('activity.hero.ideas')} />
        <Figure value={String(lifetime.handed)} label={t('activity.hero.handed')} />
        <Figure value={formatHours(lifetime.recordedMs)} label={t('activity.hero.conversations')} />
      </dl>
      {recent.usedDays > 0 && <ShareButton summary={summary} today={today} />}
    </section>
  );
}

function Figure({ value, label }: { value: string; label: string }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd>{value}</dd>
    </div>
  );
}
