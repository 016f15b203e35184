/*
 * Sets a strong title and, where one is given, a detail after it.
 */
import styles from './cards.module.css';

export function CardWords({ title, detail }: { title: string; detail?: string }) {
  return (
    <p className={styles.words}>
      <strong>{title}</strong>
      {detail && <span> · {detail}</span>}
    </p>
  );
}
