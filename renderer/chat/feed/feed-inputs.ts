import type { ReactNode } from 'react';
import type { PlanRecord } from '../../../main/agents/messages/plan-record.ts';
import type { AgentPlan } from '../../../main/library/transcript/agent-plan.ts';
import type { Handoff } from '../../../main/library/transcript/handoff.ts';
import type { WorkCard } from '../../../main/library/transcript/work-card.ts';
import type { NorivaChat } from '../state/noriva-chat.ts';
import type { HandoffPlace, HandoffPlaces } from './rules/handoff-places.ts';

/**
 * The feed decides where a card stands, the page how it looks. When one of these is another function, the cards are
 * drawn again, and no row around them. `sentTo` holds the threads that the chat's rows sent messages to.
 */
export interface CardMakers {
  handoffCard: (handoff: Handoff, place: HandoffPlace, slots?: HandoffSlots) => ReactNode;
  runCard: (card: WorkCard, sentTo: ReadonlySet<string>, header?: ReactNode) => ReactNode;
  planCard: (card: AgentPlan, sentTo: ReadonlySet<string>) => ReactNode;
}

export interface HandoffSlots {
  title?: string;
  messageId?: string;
}

/** What the page tells the feed of one chat, and the feed hands on to its turns as it is. */
export interface FeedInputs extends CardMakers {
  /** Holds what streams into the page's turns. */
  chat: NorivaChat;
  /** The topic's title, shown in the head of every reply. */
  threadTitle?: string;
  /** The end of the live meeting that the chat is about. */
  meetingEndedAt?: string;
  plans?: readonly PlanRecord[];
  proposals: boolean;
  /** The id of a card to read back to. */
  seek?: string;
  /** The key of the draft into which a thread's message is replied to. */
  replyDraft?: string;
  onSettled: (taskId: string) => void;
  /** Told before the screen is painted, also when only more rows are drawn. */
  onHandoffs: (places: HandoffPlaces) => void;
  /** The threads that work on this chat's messages or answered them, sorted and with blanks between. */
  onRowsWorking: (ids: string) => void;
  onOpenMemory?: () => void;
  onOpenThread?: (id: string) => void;
  onOpenChat?: (id: string) => void;
}
