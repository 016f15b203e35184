import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { t } from '../../../kit/translator.ts';
import type { PlanDraftState } from '../use-plan-draft.ts';
import styles from './approval.module.css';

/** What became of the user's answer so far. */
export function DraftPhase({ sending, error }: Pick<PlanDraftState, 'sending' | 'error'>) {
  if (error) return <InlineError>{error}</InlineError>;
  return (
    sending && (
      <p className={styles.small} role="status">
        {t('work.handoff-ask.starting')}
      </p>
    )
  );
}
