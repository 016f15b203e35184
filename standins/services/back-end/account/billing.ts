/** What the account's plan allows, and how much of it is used. */
import type { Routes } from '../call.ts';
import { storedBytes } from '../library/files.ts';
import { PLAN_LIMITS } from './plan-limits.ts';

const DAY = 24 * 60 * 60 * 1000;

export const billingRoutes = {
  'GET /billing/user/overview': (call) => {
    // These amounts are kept as plain numbers with the plan, while the storage is worked out from
    // the account's files on each request.
    const { id, aiChats, transcriptionMinutes, aiWeekPercent } = call.account.plan;
    const limits = PLAN_LIMITS[id];
    const used = storedBytes(call);
    return {
      subscription: { planId: id },
      plan: { id, limits: { transcriptionMinutesPerMonth: limits.transcriptionMinutes } },
      usage: {
        aiChatMessages: { used: aiChats, limit: limits.aiChats },
        transcriptionMinutes: { used: transcriptionMinutes },
        periodEnd: firstOfNextMonth(call.now),
        aiUsage: { weekPercent: aiWeekPercent, weekResetsAt: nextMonday(call.now) },
        storageBytes: { used, limit: limits.storage, state: used > limits.storage ? 'over_limit' : 'ok' },
      },
    };
  },
  'GET /billing/user/management-url': ({ account }) =>
    account.plan.id === 'starter'
      ? { action: 'purchase' }
      : { action: 'manage', managementUrl: 'https://account.noriva.example/dashboard/subscription' },
} satisfies Partial<Routes>;

/**
 * Date.UTC carries a thirteenth month over into the next year: in December, month 11 + 1 gives 1
 * January.
 */
function firstOfNextMonth(now: number): string {
  const date = new Date(now);
  return new Date(Date.UTC(date.getUTCFullYear(), date.getUTCMonth() + 1)).toISOString();
}

/**
 * The remainder is the number of days since Monday. Day 0, a Thursday, gives 3 and so day 4, a
 * Monday. On a Monday it is 0, and the result is the Monday a week later, never today.
 */
function nextMonday(now: number): string {
  const today = Math.floor(now / DAY);
  // The first day of the epoch was a Thursday.
  return new Date((today + 7 - ((today + 3) % 7)) * DAY).toISOString();
}
