import styles from './divider.module.css';

/** Between messages: a new day, or the end of a meeting. */
export function Divider({ children }: { children: string }) {
  return <p className={styles.divider}>{children}</p>;
}
