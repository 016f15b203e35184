import { Icon } from '../../kit/icons/icon.tsx';
import styles from './check-circle.module.css';

interface CheckCircleProps {
  done: boolean;
  label: string;
  hint?: string;
  /** In a list, which has its own keys. */
  tabIndex?: -1;
  onToggle: () => void;
}

/** Ticks a to-do off, and opens it again. */
export function CheckCircle({ done, label, hint = label, tabIndex, onToggle }: CheckCircleProps) {
  return (
    <button
      type="button"
      className={styles.circle}
      data-done={done || undefined}
      aria-label={label}
      title={hint}
      tabIndex={tabIndex}
      onClick={onToggle}
    >
      <Icon name={done ? 'circleDone' : 'circle'} />
    </button>
  );
}

/** Stands in the place of the circle, for a to-do that doesn't exist yet. */
export function EmptyCircle() {
  return (
    <span className={styles.circle} aria-hidden="true">
      <Icon name="circle" />
    </span>
  );
}
