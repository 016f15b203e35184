import styles from './meeting-dot.module.css';

/** Red and breathing while sound is recorded, grey while none is. */
export function MeetingDot({ recording }: { recording: boolean }) {
  return <span className={styles.dot} data-recording={recording || undefined} aria-hidden="true" />;
}
