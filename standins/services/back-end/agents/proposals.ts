/** Work that was proposed for a to-do after a meeting: changed line by line, started, or set aside. */
import { randomUUID } from 'node:crypto';
import type { z } from 'zod';
import { uuidv7 } from '../../../../main/base/identifiers.ts';
import { normalizeLine } from '../../../../main/base/values/text.ts';
import {
  ProposalEditSchema,
  TodoProposalSchema,
} from '../../../../main/conversation/contract/proposal-schemas.ts';
import { type CardRow, proposalCardOf } from '../../../../main/conversation/proposals/proposals.ts';
import { Refusal } from '../../server/router.ts';
import type { Asked, Routes } from '../call.ts';
import { startRun } from '../chats/noriva-runs.ts';
import { changeTodo, type StoredTodo } from '../library/todos.ts';
import { putRow, rowWith } from '../rows.ts';
import { startConversation } from './agent-conversations.ts';
import { startTurn } from './agent-turns.ts';

type Proposal = z.infer<typeof TodoProposalSchema>;
type Edit = z.infer<typeof ProposalEditSchema>;
/**
 * The lists of a brief that a line can be added to. Facts aren't among them: those can be changed
 * or removed only.
 */
type Lines = 'done_when' | 'needs_ok' | 'limits';

const LISTS: readonly Lines[] = ['done_when', 'needs_ok', 'limits'];

export const proposalsRoutes = {
  'PATCH /sessions/inbox-items/{itemId}/proposal': (call) => {
    const todo = rowWith(call.account.todos, call.path.itemId);
    const proposal = openProposal(todo, call.body.rev);
    // The rev was checked just before, so an edit made from an older view is refused instead of
    // overwriting a newer one.
    const edited = editedProposal(proposal, ProposalEditSchema.parse(call.body.edit), call.stamp());
    changeTodo(call, todo.id, { metadata: { ...todo.metadata, proposal: edited } });
    // Carries the raised rev, which the client has to name in its next edit.
    return { proposal: edited };
  },

  /** Starts each row by itself: one that can't be started keeps none of the others back. */
  'POST /sessions/inbox-items/proposals/start': (call) => {
    const started: { proposalId: string; sessionId: string }[] = [];
    const refused: { proposalId: string; code: string }[] = [];
    for (const { proposalId, rev, edits, cardEventId } of call.body.rows) {
      try {
        const todo = todoOf(call, proposalId, cardEventId);
        // The rev is compared once, before the first edit, and each edit raises it by one: two
        // edits sent with rev 3 lead to rev 5.
        const proposal = ProposalEditSchema.array()
          .parse(edits ?? [])
          .reduce((kept, edit) => editedProposal(kept, edit, call.stamp()), openProposal(todo, rev));
        // Nothing has been stored up to here, so a row with a refused edit leaves its to-do as it
        // was.
        started.push({ proposalId, sessionId: startProposal(call, todo, proposal, cardEventId) });
      } catch (failure) {
        // Only refusals concern a single row. Any other failure, such as an edit of the wrong
        // shape, ends the whole request.
        if (!(failure instanceof Refusal)) throw failure;
        refused.push({ proposalId, code: failure.detail.code ?? 'not_open' });
      }
    }
    return { started, refused };
  },

  'POST /sessions/inbox-items/proposals/dismiss': (call) => {
    const { cardEventId, proposalIds = rowsOnCard(call, cardEventId).map((row) => row.proposal_id) } =
      call.body;
    const dismissed_at = call.stamp();
    for (const id of proposalIds) {
      // Stores the to-do first, because a proposal that was only on the card has none yet that
      // changeTodo could find.
      const { id: todoId, metadata } = putRow(call.account.todos, todoOf(call, id, cardEventId));
      changeTodo(call, todoId, {
        metadata: { ...metadata, proposal: { ...Object(metadata.proposal), dismissed_at } },
      });
    }
    return { dismissed: proposalIds };
  },
} satisfies Partial<Routes>;

/** A proposal that only a card carries gets its to-do now: whoever goes on with it stores it. */
function todoOf(call: Asked, proposalId: string, cardEventId?: string): StoredTodo {
  // Object turns a missing proposal into an empty object, so to-dos without one are passed over
  // and don't throw.
  const stored = call.account.todos.find(({ metadata }) => Object(metadata.proposal).id === proposalId);
  if (stored) return stored;
  const row = rowsOnCard(call, cardEventId).find(({ proposal_id }) => proposal_id === proposalId);
  if (!row?.inline) throw new Refusal(404, 'not_open');
  const now = call.stamp();
  // Takes the id that the card already names, so the to-do and the card's row stay joined.
  return {
    id: row.item_id,
    type: 'todo',
    title: row.inline.title,
    state: 'open',
    payload: {},
    metadata: { proposal: row.inline },
    sortOrder: 0,
    createdAt: now,
    updatedAt: now,
  };
}

function rowsOnCard({ account }: Asked, cardEventId: string | undefined): CardRow[] {
  // Looks through the events of all sessions, as the caller names the event but not its chat.
  const event = Object.values(account.events)
    .flat()
    .find(({ id }) => id === cardEventId);
  const card = proposalCardOf(Object(event?.customMetadata?.workCard).proposal);
  return card?.groups.flatMap(({ rows }) => rows) ?? [];
}

function openProposal({ metadata }: StoredTodo, rev: number): Proposal {
  // Stored metadata of the wrong shape counts as no open proposal and doesn't throw a parse error.
  const { data: proposal } = TodoProposalSchema.safeParse(metadata.proposal);
  if (!proposal || proposal.dismissed_at) throw new Refusal(404, 'not_open');
  if (proposal.started_at) throw new Refusal(409, 'already_started');
  // The current rev goes with the refusal, so that the client can tell how far behind it is.
  if (proposal.rev !== rev) throw new Refusal(409, 'stale', { rev: proposal.rev });
  return proposal;
}

/** Who does it, where and how comes from the edit as it stands; what then makes no sense together is refused. */
function editedProposal(proposal: Proposal, edit: Edit, edited_at: string): Proposal {
  // The defaults apply to undefined alone. A null app is a choice of its own and clears the app
  // further down.
  const { by = proposal.by, where = proposal.where, app = proposal.app, mode = proposal.mode } = edit;
  const isNoriva = by === 'noriva';
  // Place and mode belong to agents on computers, the app to the product AI. The explicit
  // undefined is needed: spread over the proposal, it wipes the value left from the earlier
  // choice.
  const route = {
    by,
    where: isNoriva ? undefined : where,
    app: isNoriva ? (app ?? undefined) : undefined,
    mode: isNoriva ? 'do' : mode,
    ...(by !== proposal.by && { basis: 'picked', basis_ref: undefined }),
  };
  const brief = editedBrief(proposal.brief, edit);
  // The edited whole is checked again, since an edit can be valid by itself and not fit the rest.
  // The raised rev makes every earlier copy stale.
  const { data } = TodoProposalSchema.safeParse({
    ...proposal,
    ...route,
    brief,
    rev: proposal.rev + 1,
    edited_at,
  });
  // Going from the product AI to an agent without naming a place is the case with a code of its
  // own.
  if (!data) throw new Refusal(409, !isNoriva && !where ? 'missing_place' : 'invalid_edit');
  return data;
}

function editedBrief(brief: Proposal['brief'], { task, setLine, removeLines = [], addLine }: Edit) {
  // Undefined means left alone and is dropped here, while a text that is given but blank is
  // refused below.
  const texts = [task, setLine?.text, addLine?.text].filter((text) => text !== undefined);
  if (texts.some((text) => !normalizeLine(text))) throw new Refusal(409, 'empty_line');

  const known = [brief.facts, ...LISTS.map((list) => brief[list])].flat().map(({ id }) => id);
  const named = [...removeLines, ...(setLine ? [setLine.id] : [])];
  // One unknown id refuses the whole edit, so that no part of it is applied to a brief that the
  // user didn't see.
  if (!named.every((id) => known.includes(id))) throw new Refusal(409, 'unknown_line');

  // Removal comes first, so a line that is both removed and changed is gone.
  const changed = <Line extends { id: string; text: string }>(lines: Line[]): Line[] =>
    lines
      .filter(({ id }) => !removeLines.includes(id))
      .map((line) => (line.id === setLine?.id ? { ...line, text: normalizeLine(setLine.text) } : line));
  const added = (list: Lines) =>
    addLine?.list === list ? [{ id: addLine.id, text: normalizeLine(addLine.text) }] : [];

  // Checked on the result and not on the removal: the last line may go if the same edit adds
  // another.
  const done_when = [...changed(brief.done_when), ...added('done_when')];
  if (done_when.length === 0) throw new Refusal(409, 'no_done_when');
  return {
    task: task === undefined ? brief.task : normalizeLine(task),
    facts: changed(brief.facts),
    done_when,
    needs_ok: [...changed(brief.needs_ok), ...added('needs_ok')],
    limits: [...changed(brief.limits), ...added('limits')],
  };
}

function startProposal(call: Asked, todo: StoredTodo, proposal: Proposal, cardEventId?: string): string {
  // The to-do may come fresh from a card and must be stored before it can be linked to and
  // changed.
  putRow(call.account.todos, todo);
  const sessionId =
    proposal.by === 'noriva'
      ? startNoriva(call, todo, proposal)
      : startAgent(call, todo, proposal, cardEventId);
  // Stamped once the work has begun. If starting it is refused, the proposal isn't marked as
  // started and can be tried again.
  const started_at = call.stamp();
  changeTodo(call, todo.id, {
    state: 'working',
    executionSessionId: sessionId,
    metadata: {
      ...todo.metadata,
      proposal: { ...proposal, started_at, started_via: 'tap', started_session_id: sessionId },
      proposal_run: {
        proposal_id: proposal.id,
        rev: proposal.rev,
        claim_generation: randomUUID(),
        delegation_id: uuidv7(call.now),
        via: 'tap',
        status: 'accepted',
      },
    },
  });
  return sessionId;
}

function startNoriva(call: Asked, todo: StoredTodo, { title, brief }: Proposal): string {
  // The canned reply lists what must be true when the work is done, one line for each entry.
  const reply = `Here is where “${title}” stands:\n\n${brief.done_when.map(({ text }) => `- ${text}`).join('\n')}`;
  return startRun(call, { title, prompt: brief.task, reply, todoId: todo.id }).sessionId;
}

/** Work that is sent from a card belongs to that card's chat, whose tray then shows it. */
function startAgent(call: Asked, { id }: StoredTodo, proposal: Proposal, cardEventId?: string): string {
  const { by, where, title, brief, mode } = proposal;
  // The events are kept by session, so the key of the log that holds the card is the chat to
  // attach to. Without a card there is no parent.
  const [parent] =
    Object.entries(call.account.events).find(([, log]) => log.some(({ id }) => id === cardEventId)) ?? [];
  const { id: sessionId } = startConversation(call, {
    provider: by,
    deviceId: where?.device_id ?? '',
    workspaceId: where?.folder_id,
    title,
    todoId: id,
    parent,
  });
  startTurn(call, sessionId, { text: brief.task, clientMessageId: randomUUID(), mode });
  return sessionId;
}
