/**
 * The element ids by which a chat's feed, the window and the thread beside name a card. They hold the back end's ids,
 * so a card is looked up by its id and never by a selector.
 */
import type { Handoff } from '../../main/library/transcript/handoff.ts';
import type { WorkCard } from '../../main/library/transcript/work-card.ts';
import { glideTo } from '../kit/page/glide-to.ts';

const IN_REPLY = 'handoff-';

export function replyCardId({
  eventId,
  conversationId,
}: Pick<Handoff, 'eventId' | 'conversationId'>): string {
  return `${IN_REPLY}${eventId}-${conversationId}`;
}

export function runCardId({ eventId }: Pick<WorkCard, 'eventId'>): string {
  return `${IN_REPLY}card-${eventId}`;
}

export function planCardId(planId: string): string {
  return `plan-card-${planId}`;
}

export function planStepCardId(planId: string, stepId: string): string {
  return `${IN_REPLY}plan-${planId}-${stepId}`;
}

export function askCardId(planId: string): string {
  return `${IN_REPLY}ask-${planId}`;
}

/** Whether the card stands among a chat's rows, where reading further back finds it. */
export function isReplyCardId(anchor: string): boolean {
  return anchor.startsWith(IN_REPLY);
}

export function showCard(anchor: string) {
  glideTo(() => document.getElementById(anchor));
}
