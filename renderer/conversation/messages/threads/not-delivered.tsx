import type { ReactNode } from 'react';
import { t } from '../../../kit/translator.ts';
import styles from './threads.module.css';

/** The line under a message that didn't reach everybody. Its children are link buttons: what can be done about it. */
export function NotDelivered({
  why = t('room.not-delivered'),
  children,
}: {
  why?: string;
  children?: ReactNode;
}) {
  return (
    <div className={styles.undelivered} role="status">
      <span className={styles.alarm} aria-hidden="true">
        !
      </span>
      <span>{why}</span>
      {children && <span aria-hidden="true">·</span>}
      {children}
    </div>
  );
}
