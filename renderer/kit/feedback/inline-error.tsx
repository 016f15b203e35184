import styles from './inline-error.module.css';

/** What went wrong, said where it happened. */
export function InlineError({ children }: { children: string }) {
  return (
    <p className={styles.error} role="alert">
      {children}
    </p>
  );
}
