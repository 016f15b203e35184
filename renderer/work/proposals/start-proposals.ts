/**
 * Every Start of a proposal comes through here. A proposal counts as starting, wherever it is shown, from the press
 * until its to-do shows the run: the back end answers before the library has synced.
 */
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type {
  ProposalEdit,
  ProposalRow,
  ProposalsStarted,
} from '../../../main/library/todos/todo-proposals.ts';
import { failureText } from '../../kit/data/failure-text.ts';
import { createStore, useStore } from '../../kit/data/store.ts';
import { t } from '../../kit/translator.ts';
import { WHO } from './editing/edit-sheet.ts';
import { forgetLocal } from './editing/local-proposals.ts';
import { forgetSheets, peekSheet } from './editing/sheet-controller.ts';
import { editRefusalText } from './rules/edit-rules.ts';

export type StartRow = {
  proposalId: string;
  /** As stored, or as the card offered it. */
  rev: number;
  /** Given, if empty, exactly for a proposal that only a card carries. */
  edits?: readonly ProposalEdit[];
} & ({ itemId: string } | { cardEventId: string });

export interface StartOutcome {
  refused: { proposalId: string; text: string }[];
  /** The whole start failed. */
  error?: string;
}

const starting = createStore<ReadonlySet<string>>(new Set());

export function useStartingProposals(): ReadonlySet<string> {
  return useStore(starting);
}

export function forgetStarting(proposalIds: readonly string[]) {
  const left = new Set([...starting.get()].filter((id) => !proposalIds.includes(id)));
  if (left.size < starting.get().size) starting.set(left);
}

/** Starts proposals. Never fails: what went wrong is in its answer. */
export async function startRows(
  { library }: Pick<BridgeObject, 'library'>,
  rows: readonly StartRow[],
): Promise<StartOutcome> {
  const ids = rows.map(({ proposalId }) => proposalId);
  starting.set(new Set([...starting.get(), ...ids]));
  try {
    const { started, refused } = await library.startProposals(await Promise.all(rows.map(onceSaved)));
    const startedIds = started.map(({ proposalId }) => proposalId);
    forgetLocal(startedIds);
    forgetSheets(startedIds);
    forgetStarting(ids.filter((id) => !startedIds.includes(id)));
    return { refused: refused.map((row) => ({ proposalId: row.proposalId, text: refusalText(row) })) };
  } catch (failure) {
    forgetStarting(ids);
    return { refused: [], error: failureText(failure, t('proposals.refused.failed')) };
  }
}

/** What a screen that started one row says of it. */
export function startProblem({ error, refused }: StartOutcome): string | undefined {
  return error ?? refused[0]?.text;
}

async function onceSaved({ edits, ...row }: StartRow): Promise<ProposalRow> {
  const sheet = peekSheet(row.proposalId);
  // A refused doer that the user has seen left nothing to save or undo. One that is refused only now stops the start.
  sheet?.dispatch({ type: 'escape', key: WHO });
  const verdict = await sheet?.settle();
  if (verdict && !verdict.ok) throw new Error(t('proposals.edit.unsaved'));
  if (edits) return edits.length > 0 ? { ...row, edits: [...edits] } : row;
  // The user's own last edit may not have come back through the library yet.
  return { ...row, rev: Math.max(row.rev, verdict?.rev ?? row.rev) };
}

function refusalText({ code, editCode }: ProposalsStarted['refused'][number]): string {
  if (code === 'invalid_edit') return editRefusalText(editCode);
  return t(`proposals.refused.${code}`, { defaultValue: t('proposals.refused.failed') });
}
