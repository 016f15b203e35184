export interface Plan {
  id: 'starter' | 'plus' | 'pro';
  /** Used up this month, or this week. */
  aiChats: number;
  transcriptionMinutes: number;
  aiWeekPercent: number;
}

const GIGABYTE = 1024 ** 3;

/** A negative limit is none. */
export const PLAN_LIMITS: Record<
  Plan['id'],
  { aiChats: number; transcriptionMinutes: number; storage: number }
> = {
  starter: { aiChats: 50, transcriptionMinutes: 300, storage: GIGABYTE },
  plus: { aiChats: 500, transcriptionMinutes: 1800, storage: 20 * GIGABYTE },
  pro: { aiChats: -1, transcriptionMinutes: -1, storage: 200 * GIGABYTE },
};
