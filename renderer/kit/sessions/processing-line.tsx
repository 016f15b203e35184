import type { Processing } from '../../../main/library/records/library-session.ts';
import { Spinner } from '../feedback/spinner.tsx';
import { processingCopy } from './processing-copy.ts';
import styles from './processing-line.module.css';

/** What happens to a recording, in one line. */
export function ProcessingLine({ processing }: { processing: Processing }) {
  const waits = processing.stage === 'transcribing' && processing.waiting;
  const copy = processingCopy(waits ? { stage: 'waiting' } : processing);
  if (!copy) return null;
  return (
    <span className={styles.line} data-failed={copy.failed || undefined}>
      {copy.moving && <Spinner />}
      {copy.label}
    </span>
  );
}
