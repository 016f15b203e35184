import type { AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import type { PlanRecord, PlanRecordStep } from '../../../../main/agents/messages/plan-record.ts';
import { Button } from '../../../kit/controls/button.tsx';
import { failureText } from '../../../kit/data/failure-text.ts';
import { t } from '../../../kit/translator.ts';
import { AgentMenu } from '../../plans/choices/agent-menus.tsx';
import { canChange, changeChoices } from '../../plans/rules/step-agents.ts';
import { type PlanActions, usePlanActions } from '../../plans/use-plan-actions.ts';

interface StepControlsProps {
  step: Pick<PlanRecordStep, 'id' | 'provider' | 'deviceId'>;
  plan?: PlanRecord;
  agents: AgentsStatus;
  actions: PlanActions;
  /** Without it the step can be neither started nor moved. */
  startLabel?: string;
  /** Offers to stop the whole plan. */
  stop?: boolean;
}

/** The row keeps them, since it shows their failure in place of its status. */
export function useStepActions(planId: string): PlanActions {
  return usePlanActions(planId, (failure) => failureText(failure, t('proposals.refused.failed')));
}

/** The buttons that start a plan's step, give it to another agent or stop the plan. */
export function StepControls({ step, plan, agents, actions, startLabel, stop }: StepControlsProps) {
  const { busy, run } = actions;
  const change = t('proposals.draft.change');
  return (
    <>
      {startLabel && (
        <Button size="small" disabled={busy} onClick={() => run(step.id)}>
          {startLabel}
        </Button>
      )}
      {startLabel && canChange(plan) && (
        <AgentMenu
          above
          kind="quiet"
          text={change}
          label={change}
          choices={changeChoices(step, agents)}
          disabled={busy}
          onPick={(agent) => run(step.id, agent)}
        />
      )}
      {stop && (
        <Button kind="quiet" size="small" disabled={busy} onClick={actions.stop}>
          {t('proposals.draft.stop')}
        </Button>
      )}
    </>
  );
}
