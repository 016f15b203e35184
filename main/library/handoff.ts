import type { HandedSource, HandedTodo } from '../conversation/message/handed-context.ts';
import type { ReadStamps } from '../conversation/message/message-envelope.ts';
import type { ConversationProvider } from '../conversation/threads/agent-providers.ts';

/** Work that the product AI passed on to an agent during a reply. */
export interface Handoff {
  eventId: string;
  conversationId: string;
  provider: ConversationProvider;
  messageId?: string;
  /** Where it went, in words. */
  target?: string;
  text?: string;
  brief?: HandoffBrief;
  todo?: HandedTodo;
  sources?: HandedSource[];
  readBy?: ReadStamps;
  editedAt?: string;
}

/** What the agent was told. A chip names the source of a line. */
export interface HandoffBrief {
  goal: string;
  facts: { id: string; text: string; chip: string }[];
  limits: { id: string; text: string; chip?: string }[];
  done?: string;
  /** The earlier agent's work that it continues. */
  previous?: { agent: string; text: string };
  reportBack?: string;
  /** The agent may look things up with the product's tools. */
  canAsk: boolean;
  shortened: boolean;
}
