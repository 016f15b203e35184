import type { SentPlanView } from './plan-view.ts';
import { type PlanRow, sentRows } from './rules/plan-rows.ts';
import { useCheckingTick } from './use-checking-tick.ts';
import { type PlanActions, usePlanActions } from './use-plan-actions.ts';

/** A plan under way: its steps as they stand now, and what can be done about them. */
export function useSentPlan({ card, plan, conversations }: SentPlanView): {
  rows: PlanRow[];
  actions: PlanActions;
} {
  const actions = usePlanActions(plan.id);
  const clock = Date.now();
  useCheckingTick(plan, clock);
  return { rows: sentRows(card, plan, conversations, actions.starting, clock), actions };
}
