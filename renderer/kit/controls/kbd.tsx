import type { ReactNode } from 'react';
import styles from './kbd.module.css';

/** The keys that do the same. */
export function Kbd({ children }: { children: ReactNode }) {
  return <kbd className={styles.keys}>{children}</kbd>;
}
