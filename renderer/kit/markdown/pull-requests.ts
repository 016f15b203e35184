/** How a pull request stands, in a word beside its link and in a line for those who want to know more. */
import type { PrStatus } from '../../../main/conversation/threads/pull-request.ts';
import { t } from '../translator.ts';

export type PrWord =
  | 'merged'
  | 'closed'
  | 'conflicts'
  | 'checks-failed'
  | 'changes-requested'
  | 'checks-running'
  | 'draft'
  | 'approved'
  | 'in-review'
  | 'open';

/** What needs somebody comes first. */
export function prWord({ state, draft, merge, checks, review }: PrStatus): PrWord {
  if (state !== 'open') return state;
  if (merge === 'conflicts') return 'conflicts';
  if (checks.failed > 0) return 'checks-failed';
  if (review === 'changes_requested') return 'changes-requested';
  if (checks.running > 0) return 'checks-running';
  if (draft) return 'draft';
  if (review === 'approved') return 'approved';
  return review === 'required' ? 'in-review' : 'open';
}

export function prTitle({ state, merge, checks, review }: PrStatus): string {
  if (state !== 'open') return t(`links.state.${state}`);
  const reviewKey = review === 'changes_requested' ? 'changes-requested' : review;
  return [t(`links.merge.${merge}`), checksText(checks), t(`links.review.${reviewKey}`)].join(' · ');
}

function checksText({ failed, running, passed }: PrStatus['checks']): string {
  if (failed > 0) return t('links.checks.failed', { count: failed });
  if (running > 0) return t('links.checks.running', { count: running });
  return t(passed > 0 ? 'links.checks.passed' : 'links.checks.none');
}
