import { type ComponentType, createContext } from 'react';
import type { AgentsView } from '../../../main/agents/computer/agents-status.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { ExperimentsState } from '../../../main/shell/features/experiments-state.ts';
import type { RecentThread } from './recent-threads.ts';

/** An agent that something can be handed to. */
export interface AgentChoice {
  provider: ConversationProvider;
  /** Why it doesn't begin at once. */
  queued?: string;
  /** How much of its allowance is left, in words. */
  usage?: string;
}

/** To whom something is sent; or it's written first. */
export type RecipientPick =
  | { kind: 'noriva' }
  | { kind: 'agent'; provider: ConversationProvider }
  | { kind: 'thread'; thread: RecentThread }
  | { kind: 'write' };

/** The items of a menu that asks who gets something. */
export interface RecipientMenuProps {
  choices: readonly AgentChoice[];
  threads: readonly RecentThread[];
  allowWriteFirst?: boolean;
  close: () => void;
  onSelect: (pick: RecipientPick) => void;
}

/**
 * What lists need of the composer to send things from where they are. The window's frame provides it; without it
 * nothing can be sent from a list.
 */
export interface Recipients {
  MenuBody: ComponentType<RecipientMenuProps>;
  askChoices: (experiments: ExperimentsState, agents: AgentsView) => readonly AgentChoice[];
}

export const RecipientsContext = createContext<Recipients | undefined>(undefined);
