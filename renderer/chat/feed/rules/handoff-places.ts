/** Where the cards that stand for other threads are among a chat's rows. */
import type { PlanRecord } from '../../../../main/agents/messages/plan-record.ts';
import type { TranscriptTurn } from '../../../../main/library/transcript/transcript-turn.ts';
import { askCardId, planStepCardId, replyCardId, runCardId } from '../../../conversation/card-anchors.ts';

export interface HandoffPlaces {
  /** By conversation, the newest card that stands for it. */
  newest: ReadonlyMap<string, string>;
  /** By an older hand-off card, the newest one of the same conversation. */
  moved: ReadonlyMap<string, string>;
}

export const NO_HANDOFFS: HandoffPlaces = { newest: new Map(), moved: new Map() };

/** All hand-off cards of one conversation in a chat, the oldest first. */
export interface HandoffPlace {
  cards: readonly { id: string; at?: string }[];
}

export interface FoundHandoffs extends HandoffPlaces {
  /** By conversation. One whose hand-offs a plan's step stands for has none. */
  places: ReadonlyMap<string, HandoffPlace>;
}

export function findHandoffs(
  rows: readonly TranscriptTurn[],
  plans: readonly PlanRecord[],
  proposals: boolean,
): FoundHandoffs {
  const stepsOf = new Map(plans.map(({ id, steps }) => [id, steps]));
  const inSteps = new Set(
    proposals ? [] : plans.flatMap(({ steps }) => steps.map((step) => step.conversationId)),
  );
  const newest = new Map<string, string>();
  const places = new Map<string, HandoffPlace>();

  for (const { handoffs = [], plans: proposed = [], workCard, timestamp } of rows) {
    for (const handoff of handoffs) {
      const { conversationId } = handoff;
      if (inSteps.has(conversationId)) continue;
      const card = { id: replyCardId(handoff), at: timestamp };
      newest.set(conversationId, card.id);
      places.set(conversationId, { cards: [...(places.get(conversationId)?.cards ?? []), card] });
    }
    for (const { planId } of proposed)
      for (const { id, conversationId } of stepsOf.get(planId) ?? [])
        if (conversationId) newest.set(conversationId, planStepCardId(planId, id));
    if (workCard?.agent) newest.set(workCard.runSessionId, runCardId(workCard));
  }

  const moved = new Map<string, string>();
  for (const { cards } of places.values()) {
    const last = cards.at(-1);
    if (last) for (const { id } of cards.slice(0, -1)) moved.set(id, last.id);
  }
  return { newest, moved, places };
}

export function holdsCard({ handoffs = [], plans = [], workCard }: TranscriptTurn, cardId: string): boolean {
  return (
    (workCard !== undefined && runCardId(workCard) === cardId) ||
    handoffs.some((handoff) => replyCardId(handoff) === cardId) ||
    plans.some(({ planId }) => cardId === askCardId(planId) || cardId.startsWith(planStepCardId(planId, '')))
  );
}
