import { useState } from 'react';
import type { ConversationAgent } from '../../../main/conversation/threads/agent-providers.ts';
import { useApi } from '../../kit/api.tsx';
import { useProblem } from '../../kit/data/late-failures.ts';
import { reasonOf } from './rules/step-words.ts';

export interface PlanActions {
  /** The steps whose start was asked for and isn't answered yet. */
  starting: ReadonlySet<string>;
  busy: boolean;
  error?: string;
  act: (work: () => Promise<unknown>) => Promise<void>;
  /** Leaves the card's other buttons usable. */
  start: (stepId: string) => Promise<void>;
  run: (stepId: string, agent?: ConversationAgent) => Promise<void>;
  stop: () => Promise<void>;
}

const NONE: ReadonlySet<string> = new Set();

/** What can be done with a plan that is under way. Success shows as the plan's new record, in the agents' status. */
export function usePlanActions(planId: string, wordFailure = reasonOf): PlanActions {
  const { agents } = useApi();
  const [starting, setStarting] = useState(NONE);
  const [acting, setActing] = useState(0);
  const [error, setError] = useProblem();

  async function attempt(work: () => Promise<unknown>) {
    setError(undefined);
    await work().catch((failure: unknown) => setError(wordFailure(failure)));
  }

  async function act(work: () => Promise<unknown>) {
    setActing((count) => count + 1);
    await attempt(work);
    setActing((count) => count - 1);
  }

  async function start(stepId: string) {
    // A failed step keeps its button until its record changes: a second press would only be refused.
    if (starting.has(stepId)) return;
    setStarting((ids) => new Set(ids).add(stepId));
    await attempt(() => agents.runPlanStep(planId, stepId));
    setStarting((ids) => new Set([...ids].filter((id) => id !== stepId)));
  }

  return {
    starting,
    busy: acting > 0,
    error,
    act,
    start,
    run: (stepId, agent) => act(() => agents.runPlanStep(planId, stepId, agent)),
    stop: () => act(() => agents.stopPlan(planId)),
  };
}
