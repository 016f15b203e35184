import { clampPercent, type UsageLevel, usageLevel } from './ai-usage.ts';
import styles from './usage-bar.module.css';

interface UsageBarProps {
  percent: number;
  /** Where something else than the percentage says how grave it is. */
  level?: UsageLevel;
}

/** A picture of how much is used, for what stands beside it in words. */
export function UsageBar({ percent, level = usageLevel(percent) }: UsageBarProps) {
  return (
    <span className={styles.bar} data-level={level} aria-hidden="true">
      <span style={{ width: `${clampPercent(percent)}%` }} />
    </span>
  );
}
