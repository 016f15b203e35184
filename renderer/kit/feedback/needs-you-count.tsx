import styles from './needs-you-count.module.css';

interface NeedsYouCountProps {
  count: number;
  failed?: boolean;
  /** In a row the badge is quieter, so that a busy list isn't all red. */
  place?: 'row' | 'summary';
  /** Without one the badge says nothing to assistive technology: its place does. */
  label?: string;
}

/** How much waits for the user. */
export function NeedsYouCount({ count, failed = false, place = 'summary', label }: NeedsYouCountProps) {
  const said = label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true };
  return (
    <span className={styles.badge} data-place={place} {...said}>
      {failed ? '!' : count}
    </span>
  );
}
