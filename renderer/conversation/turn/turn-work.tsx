/** What stands over a part's words: the summary or the status of its work, and steps that aren't among the words. */
import { useMemo } from 'react';
import { Button } from '../../kit/controls/button.tsx';
import { Collapse } from '../../kit/markdown/collapse.tsx';
import { t } from '../../kit/translator.ts';
import { StepRows } from '../steps/step-row.tsx';
import { isYou, type StepNode, stepCount, stepTree, undoneStep } from '../steps/step-tree.ts';
import { turnChanges } from './rules/part-standing.ts';
import { type ShownTurn, turnSteps, workedFor } from './rules/shown-turn.ts';
import styles from './turn.module.css';
import { WorkSummary } from './work-summary.tsx';

interface Unfolding {
  turn: ShownTurn;
  expanded: boolean;
  onToggle: () => void;
}

function useStepNodes(turn: ShownTurn) {
  return useMemo(() => {
    const nodes = stepTree(turnSteps(turn));
    return { workers: nodes.filter((node) => !isYou(node)), yours: nodes.filter(isYou) };
  }, [turn]);
}

interface FinishedWorkProps extends Unfolding {
  /** Changes are counted over all its parts. */
  whole: ShownTurn;
  /** It is the last of several parts, which says how long it took even without a step. */
  split: boolean;
  onOpenChanges?: () => void;
}

export function FinishedWork({ turn, whole, split, ...summary }: FinishedWorkProps) {
  const { length } = useStepNodes(turn).workers;
  const changes = useMemo(() => turnChanges(whole), [whole]);
  if (length === 0 && !split) return null;
  const title = workedFor(turn) + stepCount(length);
  return (
    <WorkSummary
      {...summary}
      taskId={turn.taskId}
      title={title}
      steps={length > 0 || turn.undone !== undefined}
      changes={changes}
    />
  );
}

/** While the turn is under way only its latest step shows, until all are asked for. */
export function StepsList({ turn, expanded, onToggle }: Unfolding) {
  const { workers, yours } = useStepNodes(turn);
  const completed = turn.status === 'completed';
  const shown: StepNode[] =
    completed || expanded ? workers.concat(undoneStep(turn.undone) ?? []) : workers.slice(-1);
  return (
    <>
      <Collapse open={(expanded || !completed) && shown.length > 0}>
        <StepRows nodes={shown} />
        {!completed && workers.length > 1 && (
          <div className={styles.more}>
            <Button kind="link" size="small" aria-expanded={expanded} onClick={onToggle}>
              {expanded ? t('agent.turn.show-less') : t('agent.turn.show-steps', { count: workers.length })}
            </Button>
          </div>
        )}
      </Collapse>
      <StepRows nodes={yours} />
    </>
  );
}
