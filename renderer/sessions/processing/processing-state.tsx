import type { Processing } from '../../../main/library/records/library-session.ts';
import { Button } from '../../kit/controls/button.tsx';
import { Spinner } from '../../kit/feedback/spinner.tsx';
import { processingCopy } from '../../kit/sessions/processing-copy.ts';
import styles from './processing-state.module.css';

interface ProcessingStateProps {
  processing: Processing;
  /** Starts the work, where the user may. */
  onStart?: () => void;
}

/** What happens to a recording, in place of what will come of it. */
export function ProcessingState({ processing, onStart }: ProcessingStateProps) {
  const copy = processingCopy(processing);
  if (!copy) return null;
  const { label, detail, moving, action } = copy;
  return (
    <div className={styles.state} role="status">
      {moving && <Spinner />}
      <strong>{moving ? `${label}…` : label}</strong>
      <p>{detail}</p>
      {action && onStart && (
        <Button size="small" onClick={onStart}>
          {action}
        </Button>
      )}
    </div>
  );
}
