import { useEffect, useRef } from 'react';
import { useApi } from '../../../kit/api.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { useProblem } from '../../../kit/data/late-failures.ts';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { t } from '../../../kit/translator.ts';
import { localEdits } from '../editing/local-proposals.ts';
import type { HeldProposal } from '../rules/card-rows.ts';
import { startProblem, startRows, useStartingProposals } from '../start-proposals.ts';
import styles from './start-foot.module.css';

interface StartFootProps {
  held: HeldProposal;
  cardEventId: string;
  onStarted: () => void;
}

export function StartFoot({ held: { base, holder }, cardEventId, onStarted }: StartFootProps) {
  const api = useApi();
  const isStarting = useStartingProposals().has(base.id);
  const hasStarted = holder?.proposalRun?.proposal_id === base.id;
  const [error, setError] = useProblem();
  const shown = useRef<HTMLElement>(null);

  // Also when it is started from its card.
  useEffect(() => {
    if (isStarting) setError(undefined);
  }, [isStarting, setError]);

  async function start() {
    setError(undefined);
    const from = holder ? { itemId: holder.id } : { cardEventId, edits: localEdits(base.id) };
    const problem = startProblem(await startRows(api, [{ proposalId: base.id, rev: base.rev, ...from }]));
    if (problem) setError(problem);
    // By now something else may stand in the pane's place.
    else if (shown.current) onStarted();
  }

  return (
    <footer ref={shown} className={styles.foot}>
      {error && <InlineError>{error}</InlineError>}
      <Button kind="primary" size="small" disabled={isStarting || hasStarted} onClick={start}>
        {isStarting ? t('proposals.starting') : t('proposals.start-this')}
      </Button>
    </footer>
  );
}
