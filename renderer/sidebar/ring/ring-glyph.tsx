import { useId } from 'react';
import { clampPercent } from '../../kit/usage/ai-usage.ts';
import styles from './ring-glyph.module.css';
import { batteryStep, batteryTier, type GlyphLevel, RING_MARK, ringWedgePath } from './ring-levels.ts';

interface RingGlyphProps {
  level: GlyphLevel;
  percent?: number;
  size?: number;
}

/** The ring's mark as a gauge: first its two waves light up, then its band, clockwise. */
export function RingGlyph({ level, percent = 0, size = 24 }: RingGlyphProps) {
  const wedge = useId();
  const step = ['ok', 'low', 'critical'].includes(level) ? batteryStep(percent) : 0;
  return (
    <svg
      className={styles.glyph}
      data-level={level}
      viewBox="0 0 24 24"
      width={size}
      height={size}
      aria-hidden="true"
    >
      <path className={styles.band} d={RING_MARK.band} />
      <path className={styles.wave} d={RING_MARK.inner} data-lit={step >= 5 || undefined} />
      <path className={styles.wave} d={RING_MARK.outer} data-lit={step >= 10 || undefined} />
      <clipPath id={wedge}>
        <path d={ringWedgePath(step)} />
      </clipPath>
      {step > 10 && (
        <path
          className={styles.band}
          d={RING_MARK.band}
          clipPath={step < 100 ? `url(#${wedge})` : undefined}
          data-lit
        />
      )}
      {level === 'none' && <path className={styles.plus} d="M8.4 12h7.2M12 8.4v7.2" />}
      {level === 'connecting' && <circle className={styles.pulse} cx="12" cy="12" r="3" />}
    </svg>
  );
}

export function RingBattery({ level }: { level: number }) {
  return (
    <span className={styles.battery} data-level={batteryTier(level)}>
      <span className={styles.cell}>
        <span style={{ width: `${clampPercent(level)}%` }} />
      </span>
      {level}%
    </span>
  );
}

export function RingPercent({ level }: { level: number }) {
  return (
    <span className={styles.battery} data-level={batteryTier(level)}>
      {level}%
    </span>
  );
}
