/** To-dos, which the back end calls inbox items. */
import type { StoredRecord } from '../../base/values/stored-values.ts';
import type { InboxSortMode, InteractionMode } from '../../library/settings/todo-settings.ts';
import type { OwnerChoice } from '../../library/todos/todo-owner.ts';
import type { ProposalEdit, ProposalRow, ProposalsStarted } from '../../library/todos/todo-proposals.ts';
import { del, get, given, nothing, patch, post, whole } from './operation.ts';

/** A to-do as the back end has it. */
export interface TodoRecord extends StoredRecord {
  readonly id: string;
  /** ISO time of the last change: a change made against an older one is refused. */
  readonly updatedAt: string;
}

/**
 * Body of createInboxItem. The id comes from the caller and has to stay the same when a create is
 * tried again, or the repeat counts as another to-do.
 */
export interface NewTodo {
  /** Made on this computer. A repeated create gives the to-do that the first one made. */
  id: string;
  type: 'todo';
  title: string;
  payload?: StoredRecord;
  parentId?: string;
}

/**
 * Body of updateInboxItem, sent as a patch. Leaving a field out differs from clearing it: `{
 * title: 'Milk' }` says nothing of the parent, while `{ parentId: null }` moves the to-do to the
 * top level.
 */
export interface TodoEdit {
  title?: string;
  payload?: StoredRecord;
  /** None for the top level. */
  parentId?: string | null;
  /**
   * The `updatedAt` of the record that the edit was based on. If the to-do has changed since, the
   * back end refuses the edit, so the record has to be read again before another try. Without this
   * field the edit names no version to compare with.
   */
  expectedUpdatedAt?: string;
}

/**
 * Body of delegateInboxItem. Keep `attemptId` when the same hand-over is tried again, as a new id
 * counts as a new attempt.
 */
export interface Delegation {
  thread: 'direct';
  /** A repeated hand-over with the same id starts nothing new. */
  attemptId: string;
  /**
   * Either true or absent; the type leaves no way to send false.
   */
  confirmUnknown?: true;
  confirmedGeneration?: string;
}

/**
 * `via` and `thread` have a single value each, so only the rows differ from one start to the next.
 */
export interface ProposalStart {
  rows: ProposalRow[];
  via: 'tap';
  thread: 'direct';
}

/**
 * Each entry gives a route, a function from arguments to path, query or body, and a reader of the
 * answer. createInboxItem and delegateInboxItem are marked `deduped`, and their bodies can carry
 * an id by which a repeat is known; a hand-over without a body sends `{}` and so carries none.
 * markInboxItemUnverifiedSeen sends a null generation as it is instead of leaving it out.
 * reorderInboxItems adds `openOnly: true` to whatever order it is given.
 */
export const todos = {
  syncInboxItems: get(
    '/sessions/inbox-items/sync',
    (lastSyncTime: string) => ({ query: { lastSyncTime } }),
    (answer: { inbox_items: TodoRecord[] }) => answer.inbox_items,
  ),
  getInboxItem: get(
    '/sessions/inbox-items/{itemId}',
    (itemId: string) => ({ path: { itemId } }),
    whole<TodoRecord>,
  ),
  createInboxItem: post(
    '/sessions/inbox-items',
    (body: NewTodo) => ({ body, deduped: true }),
    whole<TodoRecord>,
  ),
  updateInboxItem: patch(
    '/sessions/inbox-items/{itemId}',
    (itemId: string, body: TodoEdit) => ({ path: { itemId }, body }),
    whole<TodoRecord>,
  ),
  deleteInboxItem: del('/sessions/inbox-items/{itemId}', (itemId: string) => ({ path: { itemId } }), nothing),
  setInboxItemState: patch(
    '/sessions/inbox-items/{itemId}/state',
    (itemId: string, state: 'open' | 'done', expectedUpdatedAt?: string) => ({
      path: { itemId },
      body: { state, ...given({ expectedUpdatedAt }) },
    }),
    whole<TodoRecord>,
  ),
  setInboxItemOwner: patch(
    '/sessions/inbox-items/{itemId}/owner',
    (itemId: string, body: OwnerChoice) => ({ path: { itemId }, body }),
    whole<TodoRecord>,
  ),
  markInboxItemUnverifiedSeen: patch(
    '/sessions/inbox-items/{itemId}/unverified-seen',
    (itemId: string, dispatchGeneration: string | null) => ({
      path: { itemId },
      body: { dispatchGeneration },
    }),
    whole<TodoRecord>,
  ),
  delegateInboxItem: post(
    '/sessions/inbox-items/{itemId}/delegate',
    (itemId: string, body?: Delegation | null) => ({ path: { itemId }, body: body ?? {}, deduped: true }),
    whole<{ session_id: string; agent?: string }>,
  ),
  editProposal: patch(
    '/sessions/inbox-items/{itemId}/proposal',
    (itemId: string, body: { rev: number; edit: ProposalEdit }) => ({ path: { itemId }, body }),
    whole<{ proposal: StoredRecord & { rev: number } }>,
  ),
  startProposals: post(
    '/sessions/inbox-items/proposals/start',
    (body: ProposalStart) => ({ body }),
    whole<ProposalsStarted>,
  ),
  dismissProposals: post(
    '/sessions/inbox-items/proposals/dismiss',
    (body: { cardEventId: string; proposalIds?: string[] }) => ({ body }),
    whole<{ dismissed: unknown }>,
  ),
  reorderInboxItems: patch(
    '/sessions/inbox-items/reorder',
    (items: { id: string; sortOrder: number }[]) => ({ body: { items, openOnly: true } }),
    nothing,
  ),
};

/** How the product's AI works on to-dos by itself, and how the list is sorted. */
export const todoModes = {
  getInteractionMode: get(
    '/sessions/inbox-items/interaction-mode',
    () => ({}),
    (answer: { interaction_mode: InteractionMode }) => answer.interaction_mode,
  ),
  setInteractionMode: patch(
    '/sessions/inbox-items/interaction-mode',
    (mode: InteractionMode) => ({ body: { interaction_mode: mode } }),
    (answer: { interaction_mode: InteractionMode }) => answer.interaction_mode,
  ),
  getPermissionMode: get(
    '/sessions/inbox-items/interaction-mode',
    () => ({}),
    (answer: { permission_mode: string }) => answer.permission_mode,
  ),
  setPermissionMode: patch(
    '/sessions/inbox-items/interaction-mode',
    (mode: string) => ({ body: { permission_mode: mode } }),
    (answer: { permission_mode: string }) => answer.permission_mode,
  ),
  getInboxSortMode: get(
    '/sessions/inbox-items/sort-mode',
    () => ({}),
    (answer: { sort_mode: InboxSortMode }) => answer.sort_mode,
  ),
  setInboxSortMode: patch(
    '/sessions/inbox-items/sort-mode',
    (mode: InboxSortMode) => ({ body: { sort_mode: mode } }),
    (answer: { sort_mode: InboxSortMode }) => answer.sort_mode,
  ),
};
