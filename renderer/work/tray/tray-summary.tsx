/*
 * Draws up to three controls under the rows: the count of entries that need the user, the toggle,
 * and a button that stops all. It holds no state, and the caller decides by numbers and optional
 * callbacks which of them appear.
 */
import { Button } from '../../kit/controls/button.tsx';
import { Icon } from '../../kit/icons/icon.tsx';
import { t } from '../../kit/translator.ts';
import styles from './work-tray.module.css';

interface TraySummaryProps {
  needs: number;
  /** How many entries the collapsed tray has no room for. */
  hidden: number;
  /**
   * Keeps the toggle drawn even when nothing is hidden, or an open tray couldn't be collapsed
   * again.
   */
  expanded: boolean;
  onToggle: () => void;
  /**
   * Without it the count is plain text instead of a button.
   */
  onOpenNeedsYou?: () => void;
  /**
   * Left out when there is no stop button to offer.
   */
  onStopAll?: () => void;
}

/** The line under the tray's rows that speaks for those which aren't shown. */
export function TraySummary({
  needs,
  hidden,
  expanded,
  onToggle,
  onOpenNeedsYou,
  onStopAll,
}: TraySummaryProps) {
  const count = <b>{t('work.tray.needs', { count: needs })}</b>;
  return (
    <div className={styles.summary}>
      {needs > 0 &&
        (onOpenNeedsYou ? (
          <Button kind="quiet" size="small" onClick={onOpenNeedsYou}>
            {count}
          </Button>
        ) : (
          count
        ))}
      {(expanded || hidden > 0) && (
        <Button kind="quiet" size="small" aria-expanded={expanded} onClick={onToggle}>
          {expanded ? t('agent.turn.show-less') : t('work.tray.more', { count: hidden })}
          <Icon name="chevronDown" className={styles.chevron} />
        </Button>
      )}
      {onStopAll && (
        <span className={styles.end}>
          <Button kind="quiet" size="small" onClick={onStopAll}>
            {t('work.tray.stop-all')}
          </Button>
        </span>
      )}
    </div>
  );
}
