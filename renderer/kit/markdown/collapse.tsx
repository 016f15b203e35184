import type { ReactNode } from 'react';
import { useExit } from '../look/motion.ts';
import styles from './collapse.module.css';

export const COLLAPSE_MS = 250;

/** A fold: what it held stays in sight while it closes, and takes no more input. */
export function Collapse({ open, children }: { open: boolean; children: ReactNode }) {
  const { value, leaving } = useExit(open ? children : undefined, COLLAPSE_MS);
  if (value === undefined) return null;
  return (
    <div className={styles.fold} data-leaving={leaving || undefined} inert={leaving}>
      <div>{value}</div>
    </div>
  );
}
