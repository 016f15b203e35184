import type { ReactNode } from 'react';
import { Icon } from '../../kit/icons/icon.tsx';
import styles from './fold-button.module.css';

interface FoldButtonProps {
  open: boolean;
  onToggle: () => void;
  children: ReactNode;
}

/** The head of a card that can be folded to that one line. */
export function FoldButton({ open, onToggle, children }: FoldButtonProps) {
  return (
    <button type="button" className={styles.fold} aria-expanded={open} onClick={() => onToggle()}>
      <span className={styles.words}>{children}</span>
      <Icon name="chevronDown" className={styles.chevron} />
    </button>
  );
}
