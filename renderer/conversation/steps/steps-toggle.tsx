import { Icon } from '../../kit/icons/icon.tsx';
import styles from './steps-toggle.module.css';

interface StepsToggleProps {
  expanded: boolean;
  onToggle: () => void;
  children: string;
}

/** Quiet words that stand for rows which are folded away. */
export function StepsToggle({ expanded, onToggle, children }: StepsToggleProps) {
  return (
    <button type="button" className={styles.toggle} aria-expanded={expanded} onClick={onToggle}>
      {children}
      <Icon name="chevronRight" />
    </button>
  );
}
