import type { ChatArtifact } from '../../chat/chat-turn.ts';
import type { ApprovalCard, AskPrompt } from '../../conversation/cards/ask-cards.ts';
import type { AuthorizationCard } from '../../conversation/cards/authorization-card.ts';
import type { ReplyRating } from '../../conversation/events/reply-rating.ts';
import type { AgentMessageHeader } from '../../conversation/message/agent-message-header.ts';
import type { MessageEnvelope, ReadStamps } from '../../conversation/message/message-envelope.ts';
import type { ReplyReference } from '../../conversation/message/message-reference.ts';
import type { ReplyStep } from '../../conversation/steps/reply-step.ts';
import type { AgentPlan } from './agent-plan.ts';
import type { Handoff } from './handoff.ts';
import type { PlaceSearch } from './place-search.ts';
import type { WorkCard } from './work-card.ts';

/** One row of a transcript or of a chat with the product AI. */
export interface TranscriptTurn extends MessageEnvelope {
  /** "Speaker" and a number for somebody without a name. */
  author?: string;
  timestamp?: string;
  /** May be empty: a row can stand for what it carries. */
  text: string;
  /** The product AI refused the turn: with these words, or until its allowance is back (milliseconds). */
  refusal?: { text: string } | { usedUpUntil: number };
  /** Where in its recording the line begins. */
  offsetMs?: number;
  audioId?: string;
  /** Which result the row belongs to, for what is reported of its use. */
  resultVersion?: string;
  resultId?: string;
  resultComplete?: boolean;
  eventId?: string;
  /** The speaker number that the user gave the line. */
  correction?: number;
  steps?: ReplyStep[];
  /** When the work shown in `steps` began and ended, without the time it waited for the user. */
  startedAt?: string;
  finishedAt?: string;
  handoffs?: Handoff[];
  remembered?: MemoryReceipt[];
  receipts?: ReceiptCard[];
  places?: PlaceSearch[];
  plans?: AgentPlan[];
  artifacts?: ChatArtifact[];
  ask?: AskPrompt;
  /** The text is the question and nothing else. */
  askOnly?: boolean;
  authorizations?: AuthorizationCard[];
  approvals?: ApprovalCard[];
  /** The user said it. */
  fromRing?: boolean;
  messageId?: string;
  replyTo?: ReplyReference;
  replyBasis?: 'notes';
  /** The line came from an agent's conversation. */
  agentMessage?: AgentMessageHeader;
  repliedBy?: ReadStamps;
  taskId?: string;
  stopped?: boolean;
  /** The reply that the user may rate. */
  reply?: { taskId: string; rating?: ReplyRating };
  workCard?: WorkCard;
  /** Its place in the whole chat. */
  position?: number;
  /** In an excerpt: the line that it is about. */
  isSourceLine?: boolean;
}

export interface TranscriptPage {
  turns: TranscriptTurn[];
  nextCursor?: string;
  /** Stamps the whole transcript: pages with different stamps don't fit together. */
  revision: string;
}

/** What the product AI saved to its memory during a reply. */
export interface MemoryReceipt {
  id: string;
  text: string;
  view: 'about' | 'recent';
}

/** An action that the product AI took in another application, or failed to take. */
export interface ReceiptCard {
  id: string;
  header: string;
  rows: { label: string; text: string }[];
  summary?: string;
  error?: string;
}

/** The sections that a row may draw, and whether any of them holds something. */
export function transcriptContentOf(row: TranscriptTurn) {
  const { text, ask, handoffs = [], artifacts = [], plans = [], authorizations = [], approvals = [] } = row;
  const { places = [], receipts = [], remembered = [] } = row;
  const lists = { handoffs, artifacts, plans, authorizations, approvals, places, receipts, remembered };
  const hasContent =
    text.trim() !== '' || ask !== undefined || Object.values(lists).some((list) => list.length > 0);
  return { text, ask, hasContent, ...lists };
}
