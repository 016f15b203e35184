/*
 * Draws one run, and skips the render while its text, look and hidden flag are unchanged.
 */
import { memo } from 'react';
import type { LookRun } from './look-runs.ts';
import styles from './look-span.module.css';

export const LookSpan = memo(function LookSpan({ text, look, hidden }: Omit<LookRun, 'at'>) {
  return (
    <span className={styles.run} data-look={look} hidden={hidden}>
      {text}
    </span>
  );
});
