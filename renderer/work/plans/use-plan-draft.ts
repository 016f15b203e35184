import { useState } from 'react';
import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import type { ModelChange } from '../../conversation/models/model-choice.ts';
import { useApi } from '../../kit/api.tsx';
import { useProblem } from '../../kit/data/late-failures.ts';
import { useStore } from '../../kit/data/store.ts';
import { createDraftsByPlace } from '../../kit/page/drafts-by-place.ts';
import { t } from '../../kit/translator.ts';
import { canChange } from './rules/step-agents.ts';
import {
  forApproval,
  NO_CHOICES,
  type StepChoices,
  withLineLeftOut,
  withOption,
  withoutPicks,
  withPick,
} from './rules/step-choices.ts';
import { reasonOf } from './rules/step-words.ts';

/** By plan. They outlast its card, and count wherever the plan is answered. */
const choicesMade = createDraftsByPlace<StepChoices>('plan', {
  toText: JSON.stringify,
  fromText: JSON.parse,
});

export const { kind: planChoices, drop: dropPlanChoices } = choicesMade;

export type PlanDraftState = ReturnType<typeof usePlanDraft>;

/** A plan that waits for the user, on whichever card: what they change in it, and their yes or no. */
export function usePlanDraft(planId: string, plan?: PlanRecord, onUnsaved?: () => void) {
  const { agents } = useApi();
  const [editing, setEditing] = useState(false);
  const [sending, setSending] = useState(false);
  const [error, setError] = useProblem();

  const changing = canChange(plan);
  const made = useStore(choicesMade.store).get(planId) ?? NO_CHOICES;
  const choices = changing ? made : withoutPicks(made);
  const change = (changed: StepChoices) => choicesMade.write(planId, changed);

  /** Sends the answer. It stays sending after a success: the plan's new record takes the card away. */
  async function answer(work: () => Promise<unknown>) {
    setSending(true);
    setError(undefined);
    await work().catch((failure: unknown) => {
      const reason = reasonOf(failure);
      setSending(false);
      setError(reason);
      takeBack(reason);
    });
  }

  /** What the plan no longer has stands as proposed again: every other answer would be refused as well. */
  function takeBack(reason: string) {
    const refused = choicesMade.read(planId);
    if (!refused) return;
    if (reason === t('proposals.progress.refused.invalid_exclusion')) change({ ...refused, removed: {} });
    if (reason === t('proposals.progress.refused.invalid_options'))
      change({ ...refused, picks: {}, options: {} });
  }

  async function approve(remember?: true) {
    const { exclusions, options, picks } = forApproval(choices);
    const { remembered } = await agents.approvePlan(planId, exclusions, remember, options, picks);
    if (remembered === false) onUnsaved?.();
  }

  return {
    ...choices,
    sending,
    error,
    editing,
    changing,
    toggleEdit: () => setEditing((was) => !was),
    leaveOut: (stepId: string, lineId: string) => change(withLineLeftOut(choices, stepId, lineId)),
    pick: (stepId: string, proposed: ConversationAgent, picked: ConversationAgent) =>
      change(withPick(choices, stepId, proposed, picked)),
    choose: (stepId: string, option: ModelChange) => change(withOption(choices, stepId, option)),
    notNow: () => answer(() => agents.stopPlan(planId)),
    send: () => answer(approve),
    sendAndRemember: () => answer(() => approve(true)),
  };
}
