/*
 * Tells that a dictation was cancelled, and offers to undo that beside a line that shrinks for as
 * long as the offer stands.
 */
import { useState } from 'react';
import { UNDO_MS } from '../../../main/dictation/dictation-state.ts';
import { useBar } from '../bar.ts';
import { t } from '../translator.ts';
import { unanswered } from '../waiting.ts';
import styles from './messages.module.css';

/** Offers a cancelled dictation back, over a line that runs out with the offer. */
export function Toast({ undoUntil = 0 }: { undoUntil?: number }) {
  const { bridge } = useBar();
  // Worked out once, when the toast appears, so that a later drawing doesn't start the line anew.
  // With half of UNDO_MS left the line begins at half its width and runs for that time; a deadline
  // that is past or missing gives 0.
  const [leftMs] = useState(() => Math.max(0, undoUntil - Date.now()));
  return (
    <div className={styles.toast} role="status" data-raised data-hit>
      <p className={styles.words}>{t('dictation-bar.cancelled')}</p>
      <span className={styles.between} aria-hidden="true">
        ·
      </span>
      <button type="button" className={styles.action} onClick={() => unanswered(bridge.undo())}>
        {t('dictation-bar.undo')}
      </button>
      <span
        className={styles.timeLeft}
        style={{ scale: `${Math.min(1, leftMs / UNDO_MS)} 1`, animationDuration: `${leftMs}ms` }}
      />
    </div>
  );
}
