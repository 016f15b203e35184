import {
  filledText,
  oneOf,
  present,
  recordOf,
  textsOf,
  unlessEmpty,
} from '../../base/values/stored-values.ts';
import type { SessionEvent } from '../../conversation/events/session-event.ts';
import { proposalCardOf, type TodoProposalCard } from '../../conversation/proposals/proposals.ts';
import { metadataOf } from './event-facts.ts';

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

export function workCardOf(event: SessionEvent): WorkCard | undefined {
  const card = recordOf(metadataOf(event).workCard);
  if (card.version !== 1) return undefined;
  const kind = oneOf(['todo', 'automation', 'proposal'], card.kind);
  const point = oneOf(WORK_CARD_POINTS, card.point);
  const [runSessionId, title, at] = [card.runSessionId, card.title, card.at].map(filledText);
  if (!kind || !point || !runSessionId || !title || !at) return undefined;
  const proposal = kind === 'proposal' ? proposalCardOf(card.proposal) : undefined;
  return present<WorkCard>({
    eventId: event.id,
    kind,
    runSessionId,
    title,
    point,
    at,
    runId: filledText(card.runId),
    inboxItemId: filledText(card.inboxItemId),
    scheduledTaskId: filledText(card.scheduledTaskId),
    summary: filledText(card.summary),
    agent: oneOf(['claude', 'codex'], card.agent),
    pickup: oneOf(['proactive', 'user'], card.pickup),
    proposal,
    dismissed: proposal && unlessEmpty(textsOf(card.dismissed)),
  });
}

/** The run of the product AI's own work that a card tells of. An agent's card and a proposal stand alone. */
export function runKey({ kind, agent, runId, runSessionId }: WorkCard): string | undefined {
  return agent || kind === 'proposal' ? undefined : (runId ?? runSessionId);
}
