/**
 * What only this page knows of proposals: the edits of those that no to-do holds yet, which travel with their start,
 * and which ones were set aside. Only the edits are kept; what they make of a proposal is derived from its base.
 */
import type { TodoProposal } from '../../../../main/conversation/proposals/proposals.ts';
import type { ProposalEdit } from '../../../../main/library/todos/todo-proposals.ts';
import { createStore, useStore } from '../../../kit/data/store.ts';
import { applyProposalEdit, type RefusedEdit } from '../rules/edit-rules.ts';

export interface LocalProposals {
  /** By proposal id, oldest first. */
  edits: ReadonlyMap<string, readonly ProposalEdit[]>;
  hidden: ReadonlySet<string>;
}

/** So many edits one start can carry. */
const MOST_EDITS = 40;

const local = createStore<LocalProposals>({ edits: new Map(), hidden: new Set() });

export function useLocalProposals(): LocalProposals {
  return useStore(local);
}

export function localEdits(proposalId: string): readonly ProposalEdit[] {
  return local.get().edits.get(proposalId) ?? [];
}

/** Each list of edits as one brief: every edit composes the whole of it, and a card asks at every drawing. */
const folded = new WeakMap<readonly ProposalEdit[], { base: TodoProposal; edited: TodoProposal }>();

/** An edit that no longer applies is skipped. */
export function editedProposal(base: TodoProposal, edits: readonly ProposalEdit[] = []): TodoProposal {
  if (edits.length === 0) return base;
  const known = folded.get(edits);
  if (known?.base === base) return known.edited;
  const now = new Date().toISOString();
  const edited = edits.reduce((proposal, edit) => {
    const result = applyProposalEdit(proposal, edit, now);
    return result.ok ? result.proposal : proposal;
  }, base);
  folded.set(edits, { base, edited });
  return edited;
}

export function editLocally(base: TodoProposal, edit: ProposalEdit): { ok: true } | RefusedEdit {
  const kept = localEdits(base.id);
  if (kept.length >= MOST_EDITS) return { ok: false, code: 'too_many_edits' };
  const result = applyProposalEdit(editedProposal(base, kept), edit, new Date().toISOString());
  if (!result.ok) return result;
  const { edits, hidden } = local.get();
  local.set({ edits: new Map(edits).set(base.id, [...kept, edit]), hidden });
  return { ok: true };
}

export function hideLocally(proposalId: string) {
  const { edits, hidden } = local.get();
  local.set({ edits, hidden: new Set(hidden).add(proposalId) });
}

export function unhideLocally(proposalId: string) {
  const hidden = new Set(local.get().hidden);
  if (hidden.delete(proposalId)) local.set({ ...local.get(), hidden });
}

export function forgetLocal(proposalIds: readonly string[]) {
  const { edits, hidden } = local.get();
  const left = new Map([...edits].filter(([id]) => !proposalIds.includes(id)));
  if (left.size < edits.size) local.set({ edits: left, hidden });
}
