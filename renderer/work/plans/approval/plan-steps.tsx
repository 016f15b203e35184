import { dotted } from '../../../../main/base/values/text.ts';
import { planCardId } from '../../../conversation/card-anchors.ts';
import { QuestionCard } from '../../../conversation/cards/question-card.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { t } from '../../../kit/translator.ts';
import { StepAgent, StepBrief, type StepChoiceProps, StepModel } from '../choices/step-choices.tsx';
import type { PlanModify, PlanView } from '../plan-view.ts';
import { draftRows } from '../rules/plan-rows.ts';
import { startsWhenLine } from '../rules/progress-words.ts';
import { usePlanDraft } from '../use-plan-draft.ts';
import styles from './approval.module.css';
import { DraftPhase } from './draft-phase.tsx';
import { StepWords } from './step-words.tsx';

/** A plan that waits for the user's approval, with all that can be changed in it. */
export function PlanSteps({ card, plan, agents, modify }: PlanView & { modify: PlanModify }) {
  const draft = usePlanDraft(card.planId, plan);
  return (
    <QuestionCard
      id={planCardId(card.planId)}
      mark={<AgentMark provider="noriva" size="xs" />}
      head={t('chat.has-plan', { agent: 'Noriva' })}
      body={t('proposals.progress.ask')}
      actions={
        plan && (
          <>
            <Button
              size="small"
              disabled={draft.sending}
              aria-pressed={modify.active}
              onClick={() => modify.toggle()}
            >
              {t('agent.request.modify')}
            </Button>
            <Button size="small" kind="primary" disabled={draft.sending} onClick={draft.send}>
              {t('agent.request.approve')}
            </Button>
          </>
        )
      }
    >
      <ol className={styles.proposed}>
        {draftRows(card, draft.picks).map((row) => (
          <ProposedStep key={row.anchor} {...{ row, draft, plan, agents }} />
        ))}
      </ol>
      <DraftPhase {...draft} />
    </QuestionCard>
  );
}

function ProposedStep(choice: StepChoiceProps) {
  const { step } = choice.row;
  const where = dotted(step.agent, step.mac, step.folder, startsWhenLine(step));
  return (
    <li>
      <div className={styles.step}>
        <StepWords step={step} note={where}>
          <span className={styles.pills}>
            <StepModel {...choice} />
            <StepAgent {...choice} />
          </span>
        </StepWords>
      </div>
      <div className={styles.brief}>
        <StepBrief {...choice} />
      </div>
    </li>
  );
}
