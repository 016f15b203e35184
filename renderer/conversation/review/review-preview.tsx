/*
 * Shows a note on what the review command covers and sends a fixed target, so there is nothing to
 * choose.
 */
import { t } from '../../kit/translator.ts';
import styles from './review.module.css';
import { ReviewForm, type ReviewPanelProps } from './review-form.tsx';
import { UNCOMMITTED } from './review-targets.ts';

const COMMAND = '/code-review';

/** Claude reviews by a command of its own, which covers what isn't committed. */
export function ReviewPreview({ folder, ...form }: ReviewPanelProps) {
  const words = t('agent.review.claude-note', { command: COMMAND, folder });
  // The note is cut around the command to set it as code, so a translation may place it anywhere
  // in the sentence.
  const place = words.indexOf(COMMAND);
  return (
    <ReviewForm {...form} target={UNCOMMITTED}>
      <p className={styles.note}>
        {words.slice(0, place)}
        <code>{COMMAND}</code>
        {words.slice(place + COMMAND.length)}
      </p>
    </ReviewForm>
  );
}
