import { useState } from 'react';
import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import type { ModelChange } from '../../conversation/models/model-choice.ts';
import { useApi } from '../../kit/api.tsx';
import { canChange } from './rules/step-agents.ts';
import {
  forApproval,
  NO_CHOICES,
  NO_PICKS,
  withLineLeftOut,
  withOption,
  withoutPicks,
  withPick,
} from './rules/step-choices.ts';
import { reasonOf } from './rules/step-words.ts';

export type PlanDraftState = ReturnType<typeof usePlanDraft>;

/** A plan that waits for the user, on whichever card: what they change in it, and their yes or no. */
export function usePlanDraft(planId: string, plan?: PlanRecord, onUnsaved?: () => void) {
  const { agents } = useApi();
  const [editing, setEditing] = useState(false);
  const [choices, setChoices] = useState(NO_CHOICES);
  const [phase, setPhase] = useState<{ sending: boolean; error?: string }>({ sending: false });

  const changing = canChange(plan);
  if (!changing && choices.picks !== NO_PICKS) setChoices(withoutPicks(choices));

  /** Sends the answer. It stays sending after a success: the plan's new record takes the card away. */
  async function answer(work: () => Promise<unknown>) {
    setPhase({ sending: true });
    await work().catch((failure: unknown) => setPhase({ sending: false, error: reasonOf(failure) }));
  }

  async function approve(remember?: true) {
    const { exclusions, options, picks } = forApproval(choices);
    const { remembered } = await agents.approvePlan(planId, exclusions, remember, options, picks);
    if (remembered === false) onUnsaved?.();
  }

  return {
    ...choices,
    ...phase,
    editing,
    changing,
    toggleEdit: () => setEditing((was) => !was),
    leaveOut: (stepId: string, lineId: string) =>
      setChoices((known) => withLineLeftOut(known, stepId, lineId)),
    pick: (stepId: string, proposed: ConversationAgent, picked: ConversationAgent) =>
      setChoices((known) => withPick(known, stepId, proposed, picked)),
    choose: (stepId: string, change: ModelChange) => setChoices((known) => withOption(known, stepId, change)),
    notNow: () => answer(() => agents.stopPlan(planId)),
    send: () => answer(approve),
    sendAndRemember: () => answer(() => approve(true)),
  };
}
