/**
 * Keeps a chat readable: once an agent's thread has ended, a run of its messages and the product AI's answers to them
 * folds into one row.
 */
import { present } from '../../../../main/base/values/stored-values.ts';
import { isUserAuthor } from '../../../../main/conversation/events/session-event.ts';
import type { AgentConversationRow } from '../../../../main/conversation/threads/conversation-row.ts';
import type { TranscriptTurn } from '../../../../main/library/transcript/transcript-turn.ts';
import type { ProviderLookup, ReplyBasis, ShownMessage } from '../../../composer/replies/reply-target.ts';

export interface Fold {
  /** The id of the run's first message. */
  id: string;
  count: number;
  provider?: 'claude' | 'codex';
  open: boolean;
}

/** A row of a chat as it is drawn. */
export interface FollowTurn extends TranscriptTurn {
  /** The row stands for a whole run. */
  fold?: Fold;
  basis?: ReplyBasis;
}

type Conversation = Pick<
  AgentConversationRow,
  'sessionId' | 'provider' | 'running' | 'request' | 'currentTaskId' | 'paused'
>;

export function shape(
  rows: readonly TranscriptTurn[],
  conversations: readonly Conversation[],
  providerOf: ProviderLookup,
  openFolds: ReadonlySet<string>,
): FollowTurn[] {
  const listed = new Map<string | undefined, Conversation>(conversations.map((row) => [row.sessionId, row]));
  const answers = answersOf(rows);

  function marked(row: TranscriptTurn): FollowTurn {
    if (row.agentMessage || isUserAuthor(row.author ?? '')) return row;
    const answered = listed.get(answers(row));
    return withBasis(row, answered?.running ? answered.provider : undefined);
  }

  return runsOf(rows, answers).flatMap((run) => {
    const [first] = run;
    const start = first?.agentMessage;
    const folds = start && run.length > 1 && ended(listed.get(start.conversationId));
    if (!folds || run.at(-1)?.agentMessage?.needsReply) return run.map(marked);
    const id = start.messageId;
    const fold = {
      id,
      count: run.length,
      provider: providerOf(start.conversationId),
      open: openFolds.has(id),
    };
    return [{ ...first, fold }, ...(fold.open ? run.map(marked) : [])];
  });
}

/** Tovra's conversation never ends. */
export function ended(row: Conversation | undefined): boolean {
  if (!row || row.provider === 'tovra') return false;
  return !row.running && !row.request && !row.currentTaskId && !row.paused;
}

/** Gives the conversation whose message a row of the product AI answers. */
type Answers = (row: TranscriptTurn) => string | undefined;

function answersOf(rows: readonly TranscriptTurn[]): Answers {
  const writtenIn = new Map<string | undefined, string>();
  for (const { agentMessage } of rows)
    if (agentMessage) writtenIn.set(agentMessage.messageId, agentMessage.conversationId);
  return (row) =>
    row.agentMessage || isUserAuthor(row.author ?? '') ? undefined : writtenIn.get(row.replyTo?.messageId);
}

function runsOf(rows: readonly TranscriptTurn[], answers: Answers): TranscriptTurn[][] {
  const runs: TranscriptTurn[][] = [];
  let running: string | undefined;
  for (const row of rows) {
    const speaks = row.agentMessage?.kind === 'message' ? row.agentMessage.conversationId : undefined;
    if (running !== undefined && (speaks ?? answers(row)) === running) {
      runs.at(-1)?.push(row);
    } else {
      runs.push([row]);
      running = speaks;
    }
  }
  return runs;
}

/** The rows with their marks. One that says the same as before is the same record, and so isn't drawn again. */
const markedRows = new WeakMap<TranscriptTurn, FollowTurn>();

function withBasis(row: TranscriptTurn, agent: string | undefined): FollowTurn {
  const notes = row.replyBasis === 'notes' || undefined;
  if (!agent && !notes) return row;
  const known = markedRows.get(row);
  if (known && known.basis?.agent === agent) return known;
  const marked = { ...row, basis: present({ notes, agent }) };
  markedRows.set(row, marked);
  return marked;
}

/** A row as a reply would quote it. The product AI's answer stands after what it answers, and needs no quote. */
export function turnReply(row: FollowTurn, author: string): ShownMessage | undefined {
  const { messageId, text, replyTo, basis } = row;
  if (!messageId) return undefined;
  return present({ messageId, author, text, basis, ...(author === 'user' && { target: 'noriva', replyTo }) });
}
