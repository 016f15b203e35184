import type { TodoProposalCard } from '../conversation/proposals/proposals.ts';

export const WORK_CARD_POINTS = ['handed_off', 'needs_you', 'done', 'failed', 'unverified', 'news'] as const;
export type WorkCardPoint = (typeof WORK_CARD_POINTS)[number];

/** News in a chat about work that runs elsewhere: a to-do, an automation, or work proposed after a meeting. */
export interface WorkCard {
  eventId: string;
  kind: 'todo' | 'automation' | 'proposal';
  runSessionId: string;
  title: string;
  point: WorkCardPoint;
  at: string;
  runId?: string;
  inboxItemId?: string;
  scheduledTaskId?: string;
  summary?: string;
  /** The work is an agent's, not the product AI's own. */
  agent?: 'claude' | 'codex';
  pickup?: 'proactive' | 'user';
  proposal?: TodoProposalCard;
  /** The proposals of the card that the user put away. */
  dismissed?: string[];
}
