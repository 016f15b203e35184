/*
 * Turns the billing answer into the short summary that the settings show. Details that are missing
 * or malformed are left out, so they never cost the user the rest of the plan.
 */
import type { BillingOverview } from '../../../account/back-end/plan-and-features.ts';
import { instantOf } from '../../../base/values/instants.ts';
import { entryOf, filledText, present } from '../../../base/values/stored-values.ts';
import type { Meter, PlanSummary } from '../plan-summary.ts';

const PAID_PLANS = { pro: 'Pro', plus: 'Plus' } as const;
const UNLIMITED = -1;

export function planSummaryOf({ subscription, plan, usage }: BillingOverview): PlanSummary {
  return present<PlanSummary>({
    plan: entryOf(PAID_PLANS, subscription?.planId || plan?.id || '') ?? 'Starter',
    aiChats: meter(usage.aiChatMessages?.used, usage.aiChatMessages?.limit),
    transcriptionMinutes: meter(usage.transcriptionMinutes?.used, plan?.limits?.transcriptionMinutesPerMonth),
    periodEnd: filledText(usage.periodEnd),
    aiUsage: aiUsageOf(usage),
  });
}

/**
 * A missing limit counts as unlimited and gives null, while a limit of 0 stays 0.
 */
function meter(used = 0, limit = UNLIMITED): Meter {
  return { used, limit: limit === UNLIMITED ? null : limit };
}

function aiUsageOf({ aiUsage }: BillingOverview['usage']): PlanSummary['aiUsage'] {
  if (!aiUsage) return undefined;
  if (Number.isFinite(aiUsage.weekPercent) && instantOf(aiUsage.weekResetsAt) !== undefined) return aiUsage;
  console.warn('[account] Invalid optional AI usage details; keeping the rest of the plan.');
  return undefined;
}
