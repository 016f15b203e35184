/*
 * Draws a plan's step that is still pending as a tray line with a clock sign, its status and its
 * controls. The plan and the time give pendingWords both the status and the label of the start
 * button; without a label StepControls offers only to stop the plan. A failed action puts its
 * error in place of the status.
 */
import { memo } from 'react';
import type { AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import type { PlanRecord } from '../../../../main/agents/messages/plan-record.ts';
import { providerName } from '../../../../main/conversation/threads/agent-providers.ts';
import { markedAgent } from '../../plans/rules/step-agents.ts';
import { stepWith } from '../../plans/rules/step-state.ts';
import { useCheckingTick } from '../../plans/use-checking-tick.ts';
import { StateSign } from '../../state-sign.tsx';
import { pendingWords } from '../rules/row-words.ts';
import type { PendingStepRow } from '../rules/tray-entries.ts';
import { RowLine } from './row-line.tsx';
import { StepControls, useStepActions } from './step-controls.tsx';

interface StepTrayRowProps {
  step: PendingStepRow;
  plan?: PlanRecord;
  agents: AgentsStatus;
}

/** A plan's step that has no conversation to open yet. */
export const StepTrayRow = memo(function StepTrayRow({ step, plan, agents }: StepTrayRowProps) {
  const actions = useStepActions(step.planId);
  // One reading of the time serves both the tick and the words, so the two can't judge the plan at
  // different moments.
  const clock = Date.now();
  useCheckingTick(plan, clock);
  const { status, start } = pendingWords(step, plan, clock);
  const provider = markedAgent(step.provider);
  // An empty title also falls back to the agent's name.
  const name = step.title || providerName(provider);
  return (
    <RowLine
      lead={<StateSign sign="clock" />}
      provider={provider}
      name={name}
      hint={name}
      status={actions.error ?? status}
    >
      <StepControls
        stop
        step={{ id: step.stepId, provider, deviceId: stepWith(plan, step.stepId)?.deviceId }}
        startLabel={start}
        {...{ plan, agents, actions }}
      />
    </RowLine>
  );
});
