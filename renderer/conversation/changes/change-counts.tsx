/*
 * Draws two counts side by side, formatted for the app's language; the signs are written here, so
 * neither number should be negative.
 */
import { language } from '../../kit/translator.ts';
import styles from './change-counts.module.css';

const COUNT = new Intl.NumberFormat(language);

export function ChangeCounts({ added, removed }: { added: number; removed: number }) {
  return (
    <span className={styles.counts}>
      <span className={styles.added}>+{COUNT.format(added)}</span>{' '}
      <span className={styles.removed}>−{COUNT.format(removed)}</span>
    </span>
  );
}
