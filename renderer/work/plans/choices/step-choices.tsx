/** The three things that can be changed in a step before it is sent, each tied to the card's draft. */
import { entryOf } from '../../../../main/base/values/stored-values.ts';
import type { PlanView } from '../plan-view.ts';
import type { PlanRow } from '../rules/plan-rows.ts';
import type { PlanDraftState } from '../use-plan-draft.ts';
import { ChangeAgent } from './agent-menus.tsx';
import { Brief } from './brief.tsx';
import { PlanModelPicker } from './plan-model-picker.tsx';

export interface StepChoiceProps extends Pick<PlanView, 'plan' | 'agents'> {
  row: PlanRow;
  draft: PlanDraftState;
}

export function StepAgent({ row: { step, proposed }, draft, agents }: StepChoiceProps) {
  if (!draft.changing) return null;
  return (
    <ChangeAgent
      step={step}
      agents={agents}
      disabled={draft.sending}
      onPick={(picked) => draft.pick(step.id, proposed.provider, picked)}
    />
  );
}

export function StepBrief({ row: { step }, draft, plan }: StepChoiceProps) {
  if (!plan) return null;
  return (
    <Brief
      agent={step.agent}
      brief={step.brief}
      removed={entryOf(draft.removed, step.id)}
      onLeaveOut={(lineId) => draft.leaveOut(step.id, lineId)}
    />
  );
}

export function StepModel({ row: { step }, draft, plan, agents }: StepChoiceProps) {
  if (!plan) return null;
  return (
    <PlanModelPicker
      step={step}
      plan={plan}
      agents={agents}
      options={entryOf(draft.options, step.id)}
      disabled={draft.sending}
      onChoose={(change) => draft.choose(step.id, change)}
    />
  );
}
