import styles from './outcome-line.module.css';

/** What came of the last thing done: one line at most. */
export function OutcomeLine({ started, problem }: { started?: string; problem?: string }) {
  const words = started ?? problem;
  if (!words) return null;
  return (
    <p key={words} className={styles.line} role={started ? 'status' : 'alert'}>
      {words}
    </p>
  );
}
