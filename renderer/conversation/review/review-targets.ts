/** What a review covers: what it is called, and what the choices in its panel come to. */
import type { ReviewTargets } from '../../../main/agents/messages/change-undo.ts';
import { present } from '../../../main/base/values/stored-values.ts';
import { shortened } from '../../../main/base/values/text.ts';
import { MAX_COMMIT_TITLE } from '../../../main/bridge/limits.ts';
import type { ReviewTarget } from '../../../main/conversation/events/review-target.ts';
import { t } from '../../kit/translator.ts';

export const UNCOMMITTED: ReviewTarget = { type: 'uncommittedChanges' };

export function shortSha(sha: string): string {
  return sha.slice(0, 7);
}

export function reviewTitle(target: ReviewTarget): string {
  switch (target.type) {
    case 'uncommittedChanges':
      return t('agent.review.uncommitted');
    case 'baseBranch':
      return t('agent.review.against', { branch: target.branch });
    case 'commit': {
      const commit = t('agent.review.commit', { sha: shortSha(target.sha) });
      return target.title ? `${commit} · ${target.title}` : commit;
    }
    case 'custom':
      return t('agent.review.custom');
  }
}

export interface ReviewChoice {
  type: Exclude<ReviewTarget['type'], 'custom'>;
  /** What the user clicked in the two lists. */
  branch?: string;
  sha?: string;
}

/** What is to be reviewed; none while there is no branch or commit to pick. */
export function chosenTarget(
  choice: ReviewChoice,
  targets: ReviewTargets | undefined,
): ReviewTarget | undefined {
  const { type } = choice;
  if (type === 'uncommittedChanges') return UNCOMMITTED;
  if (type === 'baseBranch') {
    const branch = choice.branch ?? targets?.base ?? targets?.branches[0];
    return branch ? { type, branch } : undefined;
  }
  const commit = targets?.commits.find(({ sha }) => sha === choice.sha) ?? targets?.commits[0];
  const title = commit?.title && shortened(commit.title, MAX_COMMIT_TITLE);
  return commit && present({ type, sha: commit.sha, title: title || undefined });
}
