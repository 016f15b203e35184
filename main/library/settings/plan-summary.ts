/** What the account's plan allows, and how much of it is used. */
export interface PlanSummary {
  plan: 'Starter' | 'Plus' | 'Pro';
  aiChats: Meter;
  transcriptionMinutes: Meter;
  periodEnd?: string;
  aiUsage?: { weekPercent: number; weekResetsAt: string };
}

export interface Meter {
  used: number;
  /** None where nothing limits it. */
  limit: number | null;
}
