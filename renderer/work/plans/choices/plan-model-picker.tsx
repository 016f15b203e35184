import type { AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import type { AgentOptions, PlanRecord } from '../../../../main/agents/messages/plan-record.ts';
import { dotted } from '../../../../main/base/values/text.ts';
import { type ModelChange, resolveEffort, threadModel } from '../../../conversation/models/model-choice.ts';
import { ModelMenu } from '../../../conversation/models/model-menu.tsx';
import { effortShown, shortModelLabel } from '../../../conversation/models/model-words.ts';
import { t } from '../../../kit/translator.ts';
import type { ShownStep } from '../rules/step-agents.ts';
import { modelChoice } from '../rules/step-choices.ts';
import { MenuButton } from './menu-button.tsx';

interface PlanModelPickerProps {
  step: ShownStep;
  plan: PlanRecord;
  agents: AgentsStatus;
  /** What the user chose for this step. */
  options?: AgentOptions;
  disabled: boolean;
  onChoose: (change: ModelChange) => void;
}

/** The model and effort that a step will run with. */
export function PlanModelPicker({ step, plan, agents, options, disabled, onChoose }: PlanModelPickerProps) {
  const { models, ...chosen } = modelChoice(step, plan, agents, options);
  if (models.length === 0) return null;
  const { model } = threadModel(models, chosen.model);
  const effort = resolveEffort(model, chosen.effort);
  const words = [model ? shortModelLabel(model.label) : t('agent.model'), effortShown(model, effort)];
  return (
    <MenuButton kind="quiet" text={dotted(...words)} label={t('agent.model-effort')} disabled={disabled}>
      {(close) => (
        <ModelMenu
          models={models}
          model={model}
          effort={effort}
          foot={false}
          onChoose={(change) => {
            close();
            if (!('model' in change) || change.model !== model?.id) onChoose(change);
          }}
        />
      )}
    </MenuButton>
  );
}
