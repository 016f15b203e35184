import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';
import { useRedrawAt } from '../use-redraw-at.ts';
import { checkingEndsIn } from './rules/step-state.ts';

const JUST_AFTER_MS = 50;

/** Draws again when a check runs out, of which nothing tells. */
export function useCheckingTick(plan: PlanRecord | undefined, clock: number) {
  const left = plan && checkingEndsIn(plan, clock);
  useRedrawAt(left === undefined ? undefined : clock + left + JUST_AFTER_MS);
}
