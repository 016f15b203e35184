/*
 * Heads a list with its title and, unless it is zero, a count.
 */
import styles from './list-title.module.css';

export function ListTitle({ title, count = 0 }: { title: string; count?: number }) {
  return (
    <h2 className={styles.title}>
      {title}
      {count !== 0 && <span>{count}</span>}
    </h2>
  );
}
