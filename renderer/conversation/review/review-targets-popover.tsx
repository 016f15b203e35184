/*
 * Lets the user choose between three kinds of review and, for two of them, pick a branch or a
 * commit from a list. The lists are loaded when the panel mounts, and the user's clicks are kept
 * apart from them in `choice`. At each render `chosenTarget` joins the two into the target, which
 * marks the picked row and goes to the form to be sent.
 */
import { type ReactNode, useEffect, useId, useState } from 'react';
import type { ReviewTargets } from '../../../main/agents/messages/change-undo.ts';
import { useApi } from '../../kit/api.tsx';
import { failureText } from '../../kit/data/failure-text.ts';
import { InlineError } from '../../kit/feedback/inline-error.tsx';
import { t } from '../../kit/translator.ts';
import { ChoiceRow } from './choice-row.tsx';
import styles from './review.module.css';
import { ReviewForm, type ReviewPanelProps } from './review-form.tsx';
import { chosenTarget, type ReviewChoice, shortSha } from './review-targets.ts';

/** Codex reviews what isn't committed, a branch against another, or one commit. */
export function ReviewTargetsPopover({ folder, ...form }: ReviewPanelProps) {
  const name = useId();
  const { targets, failure } = useReviewTargets(form.sessionId);
  const [choice, setChoice] = useState<ReviewChoice>({ type: 'uncommittedChanges' });
  // Derived, not stored, so a default appears as soon as the lists arrive. Before that, a branch
  // review without a click has no target and the form can't be sent; once a base of `main` is
  // read, the target is `main`.
  const target = chosenTarget(choice, targets);

  const row = (type: ReviewChoice['type']) => ({
    name,
    on: choice.type === type,
    // Spreading the old choice keeps earlier picks: whoever picked `export`, looked at the commits
    // and came back still has `export`.
    onSelect: () => setChoice({ ...choice, type }),
  });

  return (
    <ReviewForm {...form} target={target}>
      <div className={styles.choices} role="radiogroup" aria-label={t('agent.review.what')}>
        <ChoiceRow
          {...row('uncommittedChanges')}
          title={t('agent.review.uncommitted')}
          note={t('agent.review.uncommitted-note', { folder })}
        />
        <ChoiceRow
          {...row('baseBranch')}
          title={t('agent.review.branch')}
          note={t(choice.type === 'baseBranch' ? 'agent.review.branch-chosen' : 'agent.review.branch-note')}
        />
        {choice.type === 'baseBranch' && (
          <Picks
            label={t('agent.review.branches')}
            empty={t('agent.review.no-branches')}
            failure={failure}
            picks={targets?.branches.map((branch) => ({
              id: branch,
              words: branch,
              after: branch === targets.base && <small>{t('agent.review.base')}</small>,
            }))}
            picked={target?.type === 'baseBranch' ? target.branch : undefined}
            onPick={(branch) => setChoice({ ...choice, branch })}
          />
        )}
        <ChoiceRow
          {...row('commit')}
          title={t('agent.review.a-commit')}
          note={t('agent.review.commit-note')}
        />
        {choice.type === 'commit' && (
          <Picks
            label={t('agent.review.commits')}
            empty={t('agent.review.no-commits')}
            failure={failure}
            picks={targets?.commits.map(({ sha, title }) => ({
              id: sha,
              before: <code>{shortSha(sha)}</code>,
              words: title,
            }))}
            picked={target?.type === 'commit' ? target.sha : undefined}
            onPick={(sha) => setChoice({ ...choice, sha })}
          />
        )}
      </div>
    </ReviewForm>
  );
}

/** Read anew at every opening, never from memory: branches and commits change under an agent's hands. */
function useReviewTargets(sessionId: string) {
  const { agents } = useApi();
  const [read, setRead] = useState<{ targets?: ReviewTargets; failure?: string }>({});
  useEffect(() => {
    // Belongs to this run of the effect. An answer that arrives after the panel has closed or the
    // session has changed is dropped, so it can't overwrite the newer one.
    let wanted = true;
    // Either outcome replaces the whole state, so targets and a failure are never held together.
    agents.reviewTargets(sessionId).then(
      (targets) => wanted && setRead({ targets }),
      (error) => wanted && setRead({ failure: failureText(error, t('agent.review.not-loaded')) }),
    );
    return () => {
      wanted = false;
    };
  }, [agents, sessionId]);
  return read;
}

interface PicksProps {
  label: string;
  empty: string;
  failure?: string;
  /** Absent until they are read. */
  picks?: { id: string; before?: ReactNode; words: string; after?: ReactNode }[];
  /**
   * Taken from the derived target and not from the click, so the default is marked before the user
   * has picked anything.
   */
  picked?: string;
  onPick: (id: string) => void;
}

function Picks({ label, empty, failure, picks, picked, onPick }: PicksProps) {
  // A name apart from that of the outer choices. Radio buttons of one form that share a name
  // exclude each other, so picking a branch would otherwise uncheck its own kind of review.
  const name = useId();
  // Stands in for the list in three cases: a failed read shows its error, a read still under way
  // shows the loading words, and a read that found nothing shows `empty`. The failure is asked
  // first, because `picks` is absent in that case too.
  if (!picks?.length)
    return (
      <div className={styles.instead}>
        {failure ? <InlineError>{failure}</InlineError> : picks ? empty : t('ui.loading-more')}
      </div>
    );
  return (
    <div className={styles.picks} role="radiogroup" aria-label={label}>
      {picks.map(({ id, before, words, after }) => (
        <label key={id} title={words}>
          <input type="radio" name={name} checked={id === picked} onChange={() => onPick(id)} />
          {before}
          <span>{words}</span>
          {after}
        </label>
      ))}
    </div>
  );
}
