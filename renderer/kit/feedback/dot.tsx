import styles from './dot.module.css';

/** `need` is for what waits for the user. */
export type Tone = 'idle' | 'success' | 'warning' | 'danger' | 'accent' | 'need';

/** A state in its colour. The words beside it say the same. */
export function Dot({ tone = 'idle' }: { tone?: Tone }) {
  return <span className={styles.dot} data-tone={tone} aria-hidden="true" />;
}

/** Something is at work. It breathes even where motion is unwanted, being the only sign that work goes on. */
export function WorkingDot() {
  return <span className={`${styles.dot} ${styles.working}`} aria-hidden="true" />;
}
