import { type ReactNode, useState } from 'react';
import { Collapse } from '../../kit/markdown/collapse.tsx';
import styles from './fold.module.css';
import { Stack } from './stretches.tsx';

/** Rows under a heading or a root. They unfold gently when asked to, and are simply there when a window opens. */
export function Fold({ open, children }: { open: boolean; children: ReactNode }) {
  const [wasShut, setWasShut] = useState(!open);
  if (!open && !wasShut) setWasShut(true);
  return (
    <div className={styles.fold} data-still={!wasShut || undefined}>
      <Collapse open={open}>
        <Stack>{children}</Stack>
      </Collapse>
    </div>
  );
}
