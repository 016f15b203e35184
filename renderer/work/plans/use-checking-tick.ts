import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';
import { useRedrawAt } from '../use-redraw-at.ts';
import { checkingEndsIn } from './rules/step-state.ts';

const JUST_AFTER_MS = 50;

/** Nothing tells of a check that runs out: whoever shows one draws again by itself then. */
export function useCheckingTick(plan: PlanRecord | undefined, clock: number) {
  const left = plan && checkingEndsIn(plan, clock);
  useRedrawAt(left === undefined ? undefined : clock + left + JUST_AFTER_MS);
}
