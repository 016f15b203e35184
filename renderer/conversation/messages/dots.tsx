import styles from './dots.module.css';

/** Three breathing dots, where words are still to come. */
export function Dots() {
  return (
    <span className={styles.dots} aria-hidden="true">
      <i />
      <i />
      <i />
    </span>
  );
}
