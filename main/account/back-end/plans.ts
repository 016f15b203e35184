/** Plans of several agents' steps, and chains of replies that agents give each other. */
import type { ActiveChains, PlanApproved, PlanRecord } from '../../agents/messages/plan-record.ts';
import { get, nothing, post, whole } from './operation.ts';

export interface ChainContinuation {
  messageId: string;
  text: string;
  sourceSessionId: string;
}

export const plans = {
  approvePlan: post(
    '/agents/desktop/plans/{planId}/approve',
    (planId: string, body: object) => ({ path: { planId }, body }),
    whole<PlanRecord & PlanApproved>,
  ),
  runPlanStep: post(
    '/agents/desktop/plans/{planId}/steps/{stepId}/run',
    (planId: string, stepId: string, body: { provider?: string; deviceLocale: string }) => ({
      path: { planId, stepId },
      body,
    }),
    whole<PlanRecord>,
  ),
  stopPlan: post(
    '/agents/desktop/plans/{planId}/stop',
    (planId: string) => ({ path: { planId } }),
    whole<PlanRecord>,
  ),
  continueChain: post(
    '/agents/desktop/chains/{cause}/continue',
    (cause: string, body: ChainContinuation) => ({ path: { cause }, body }),
    whole<{ failed: { to: string; code: string }[] }>,
  ),
  activeChains: get(
    '/agents/desktop/chains/active/{sessionId}',
    (sessionId: string) => ({ path: { sessionId } }),
    whole<ActiveChains>,
  ),
  stopChain: post('/agents/desktop/chains/{cause}/stop', (cause: string) => ({ path: { cause } }), nothing),
};
