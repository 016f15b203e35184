import { clampPercent, usageLevel } from './ai-usage.ts';
import styles from './usage-ring.module.css';

const RADIUS = 6.8;
const AROUND = 2 * Math.PI * RADIUS;

interface UsageRingProps {
  percent: number;
  /** For progress, where nearly full is no reason to worry. */
  calm?: boolean;
}

/** A share of something, from twelve o'clock on. The words stand beside it. */
export function UsageRing({ percent, calm = false }: UsageRingProps) {
  const arc = (AROUND * clampPercent(percent)) / 100;
  return (
    <svg
      className={styles.ring}
      viewBox="0 0 16 16"
      data-level={calm ? 'ok' : usageLevel(percent)}
      aria-hidden="true"
    >
      <circle className={styles.track} cx="8" cy="8" r={RADIUS} />
      {/* Its round ends would leave a dot of an arc without length. */}
      {arc > 0 && <circle cx="8" cy="8" r={RADIUS} strokeDasharray={`${arc} ${AROUND}`} />}
    </svg>
  );
}
