/** Cards that the page draws and not the feed: it hands the feed a function for each kind, which the rows call here. */
import type { ReactNode } from 'react';
import type { AgentPlan } from '../../../../main/library/transcript/agent-plan.ts';
import type { Handoff } from '../../../../main/library/transcript/handoff.ts';
import type { WorkCard } from '../../../../main/library/transcript/work-card.ts';
import { useFeedCards, useThreadChips } from './row-setting.ts';

export function RunCard({ card, header }: { card: WorkCard; header?: ReactNode }) {
  const { runCard, sentTo } = useFeedCards();
  return runCard(card, sentTo, header);
}

export function ProposedPlan({ plan }: { plan: AgentPlan }) {
  const { planCard, sentTo } = useFeedCards();
  return planCard(plan, sentTo);
}

/** The card of a hand-off; nothing where a plan's step stands for the conversation. */
export function HandoffCard({ handoff }: { handoff: Handoff }) {
  const { handoffCard, places } = useFeedCards();
  const place = places.get(handoff.conversationId);
  return place && handoffCard(handoff, place);
}

/** A hand-off among a reply's words. The reply itself carries the message id of its first. */
export function HandoffChip({ handoff, first }: { handoff: Handoff; first: boolean }) {
  const { handoffCard, places } = useFeedCards();
  const { room } = useThreadChips();
  const { conversationId, messageId } = handoff;
  const slots = { title: room?.rows.get(conversationId)?.title, messageId: first ? undefined : messageId };
  return handoffCard(handoff, places.get(conversationId) ?? { cards: [] }, slots);
}
