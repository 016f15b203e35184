/** A card only names its proposals. What its rows show comes from the to-dos, and from what this page changed. */
import type { AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import type { CardRow, TodoProposal } from '../../../../main/conversation/proposals/proposals.ts';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { editedProposal, type LocalProposals } from '../editing/local-proposals.ts';
import { computerOf } from './doers.ts';
import { type ProposalRowReading, readProposalRow } from './row-reading.ts';

export interface HeldProposal {
  /** As it is shown. */
  proposal: TodoProposal;
  /** As it is stored or was offered, without this page's edits. */
  base: TodoProposal;
  /** The to-do that stores it, unless only the card carries it. */
  holder?: LibraryTodo;
}

export interface CardRowEntry extends HeldProposal {
  row: CardRow;
  todo?: LibraryTodo;
  reading: ProposalRowReading;
}

export interface RowSources {
  todos: ReadonlyMap<string, LibraryTodo>;
  conversations: readonly AgentConversationRow[];
  agents: AgentsStatus;
  starting: ReadonlySet<string>;
  local: LocalProposals;
  now?: number;
}

export function cardRows(rows: readonly CardRow[], sources: RowSources): CardRowEntry[] {
  const { todos, conversations, agents, starting, local, now } = sources;
  return rows.flatMap((row) => {
    const todo = todos.get(row.item_id);
    const held = heldProposal(row, todo, local);
    if (!held) return [];
    const { proposal } = held;
    const reading = readProposalRow({
      proposal,
      todo,
      conversation: conversationOf(todo, conversations),
      device: proposal.by === 'noriva' ? undefined : computerOf(proposal, agents),
      starting: starting.has(proposal.id),
      now,
    });
    return { ...held, row, todo, reading };
  });
}

/** The proposal of a card; none for one that is hidden, or that neither a to-do nor the card has. */
export function heldProposal(
  row: CardRow,
  todo: LibraryTodo | undefined,
  { edits, hidden }: LocalProposals,
): HeldProposal | undefined {
  const base = todo?.proposal ?? row.inline;
  if (!base || hidden.has(base.id)) return undefined;
  if (todo?.proposal) return { proposal: base, base, holder: todo };
  return { proposal: editedProposal(base, edits.get(base.id)), base };
}

/** Tovra's conversations aren't followed here. */
export function conversationOf(
  todo: LibraryTodo | undefined,
  conversations: readonly AgentConversationRow[],
): AgentConversationRow | undefined {
  const id = todo?.executionSessionId;
  const conversation = id ? conversations.find(({ sessionId }) => sessionId === id) : undefined;
  return conversation?.provider === 'tovra' ? undefined : conversation;
}

/** The user has started it: its row follows the work and offers nothing. */
export function hasBegun({ reading: { facts } }: CardRowEntry): boolean {
  return facts.started || facts.starting;
}

/** `sent` are the conversations whose messages the chat shows: a row would say the same again. */
export function isDrawn(
  entry: CardRowEntry,
  dismissed: readonly string[],
  sent: ReadonlySet<string>,
): boolean {
  const { proposal, todo, reading } = entry;
  if (reading.view.state === 'removed') return false;
  if (todo?.proposal?.dismissed_at || dismissed.includes(proposal.id)) return false;
  return !(hasBegun(entry) && todo?.executionSessionId && sent.has(todo.executionSessionId));
}
