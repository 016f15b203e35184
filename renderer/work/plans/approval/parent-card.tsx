/** Follows an approved plan to its end, and offers what a stuck or failed one needs. */
import { dotted } from '../../../../main/base/values/text.ts';
import type { ConversationAgent } from '../../../../main/conversation/threads/agent-providers.ts';
import { planCardId } from '../../../conversation/card-anchors.ts';
import { useApi } from '../../../kit/api.tsx';
import { Card, CardFoot, CardHead } from '../../../kit/cards/card.tsx';
import { Button } from '../../../kit/controls/button.tsx';
import { InlineError } from '../../../kit/feedback/inline-error.tsx';
import { AgentMark } from '../../../kit/marks/agent-mark.tsx';
import { useNow } from '../../../kit/page/use-now.ts';
import { t } from '../../../kit/translator.ts';
import { StateSign } from '../../state-sign.tsx';
import { ChangeAgent, HandTo } from '../choices/agent-menus.tsx';
import type { SentPlanView } from '../plan-view.ts';
import { canStart, doneCount, type PlanRow } from '../rules/plan-rows.ts';
import { headLine, type StateLine, stateLine } from '../rules/progress-words.ts';
import { canChange } from '../rules/step-agents.ts';
import { isChecking, isRetryable, isRunning, isStuck, type StepRowState } from '../rules/step-state.ts';
import { actOf, noteOf } from '../rules/step-words.ts';
import { StepLine } from '../step-line.tsx';
import type { PlanActions } from '../use-plan-actions.ts';
import { useSentPlan } from '../use-sent-plan.ts';
import styles from './approval.module.css';
import { StepWords } from './step-words.tsx';

export function ParentCard(view: SentPlanView) {
  const { card, plan, agents } = view;
  const api = useApi();
  const { rows, actions } = useSentPlan(view);
  const states = rows.map(({ state }) => state);
  const retryable = rows
    .filter((row) => isRetryable(row.state) && canStart(row, plan))
    .map(({ step }) => step);
  const steps = t('work.ask.steps', { count: rows.length });

  /** Runs steps again, one after another. The first refusal ends it. */
  const runAgain = (agent?: ConversationAgent) =>
    actions.act(async () => {
      for (const { id, provider } of retryable)
        if (provider !== agent) await api.agents.runPlanStep(plan.id, id, agent);
    });

  return (
    <Card
      id={planCardId(card.planId)}
      role="group"
      aria-label={t('proposals.progress.label', { steps })}
      tabIndex={-1}
      tone={doneCount(rows) === rows.length ? 'settled' : 'plain'}
    >
      <CardHead
        mark={<AgentMark provider="noriva" size="xs" />}
        title={dotted('Noriva', steps)}
        aside={<State {...headLine(states, plan)} />}
      />
      <ol className={styles.progress}>
        {rows.map((row) => (
          <StepRow key={row.anchor} {...view} row={row} actions={actions} />
        ))}
      </ol>
      {states.some((state) => isRunning(state) || isChecking(state) || isRetryable(state)) && (
        <CardFoot>
          {retryable.length > 0 && (
            <Button size="small" disabled={actions.busy} onClick={() => runAgain()}>
              {t('proposals.draft.retry')}
            </Button>
          )}
          <HandTo steps={retryable} agents={agents} disabled={actions.busy} onPick={runAgain} />
          <Button size="small" disabled={actions.busy} onClick={actions.stop}>
            {t('proposals.draft.stop')}
          </Button>
        </CardFoot>
      )}
      {actions.error && <InlineError>{actions.error}</InlineError>}
    </Card>
  );
}

function StepRow({
  row,
  actions,
  plan,
  agents,
  linked,
  onOpen,
}: SentPlanView & { row: PlanRow; actions: PlanActions }) {
  const { step, state, record, anchor } = row;
  const conversationId = record?.conversationId;
  const action = conversationId ? undefined : actOf(state, () => actions.start(step.id));
  const isIdle =
    state.kind === 'not_started' || state.kind === 'queued' || state.kind === 'offline' || isStuck(state);
  return (
    <li data-idle={isIdle || undefined}>
      <StepLine
        anchor={anchor}
        linked={linked === anchor}
        onOpen={conversationId ? () => onOpen(conversationId, anchor) : undefined}
      >
        <StepWords step={step} note={noteOf(state, record?.summary)}>
          <StepState state={state} />
        </StepWords>
      </StepLine>
      <span className={styles.pills}>
        {action && (
          <Button size="small" onClick={action.onClick}>
            {action.label}
          </Button>
        )}
        {canChange(plan) && canStart(row, plan) && (
          <ChangeAgent
            step={step}
            agents={agents}
            disabled={actions.busy}
            onPick={(agent) => actions.run(step.id, agent)}
          />
        )}
      </span>
    </li>
  );
}

function StepState({ state }: { state: StepRowState }) {
  return <State {...stateLine(state, useNow(state.kind === 'working'))} />;
}

function State({ icon, words }: StateLine) {
  return (
    <span className={styles.state} data-sign={icon}>
      <StateSign sign={icon} />
      {words}
    </span>
  );
}
