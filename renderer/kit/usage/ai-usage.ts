/** How much of the week's allowance of the product AI is used. The back end counts and refuses; pages only say so. */
import { useEffect, useMemo } from 'react';
import { within } from '../../../main/base/values/within.ts';
import type { PlanSummary } from '../../../main/library/settings/plan-summary.ts';
import { useApi } from '../api.tsx';
import { useAsync } from '../data/use-cached.ts';

export type AiUsage = NonNullable<PlanSummary['aiUsage']>;

export interface AiUsageState {
  /** A whole number from 0 to 100. */
  percent: number;
  /** Milliseconds. */
  weekResetsAt: number;
  /** Only while nothing is left. */
  usedUp?: { resetsAt: number };
  /** Little is left. */
  warn: boolean;
}

export const WARN_AT_PERCENT = 80;

export function aiUsageState({ weekPercent, weekResetsAt }: AiUsage, now = Date.now()): AiUsageState {
  const resetsAt = Date.parse(weekResetsAt);
  const week = { percent: clampPercent(Math.round(weekPercent)), weekResetsAt: resetsAt };
  if (weekPercent >= 100 && resetsAt > now) return { ...week, usedUp: { resetsAt }, warn: false };
  return { ...week, warn: weekPercent >= WARN_AT_PERCENT };
}

export function clampPercent(percent: number): number {
  return within(0, percent, 100);
}

export type UsageLevel = 'ok' | 'warn' | 'out';

export function usageLevel(percent: number): UsageLevel {
  if (percent >= 100) return 'out';
  return percent >= WARN_AT_PERCENT ? 'warn' : 'ok';
}

/**
 * The week's use; nothing where the plan counts no week. Each change of `refreshOn` to a number above 0 reads again.
 */
export function useAiUsage(refreshOn = 0): { usage: AiUsage; plan: PlanSummary['plan'] } | undefined {
  const { account } = useApi();
  const { data, reload } = useAsync(() => account.plan(), 'proposal:ai-usage');
  useEffect(() => {
    if (refreshOn > 0) reload();
  }, [refreshOn, reload]);
  return useMemo(() => data?.aiUsage && { usage: data.aiUsage, plan: data.plan }, [data]);
}
