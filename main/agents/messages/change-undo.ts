import { filledText, listOf, recordOf, wholeNumber } from '../../base/values/stored-values.ts';

export interface UndoPreview {
  /** Names what the undo covers; the undo repeats it. */
  scope: string;
  tasks: { taskId: string; restore: number; skip: number }[];
  readonly [field: string]: unknown;
}

/** Whether an answer is a preview of this undo. One that says nothing of the task that was asked about is none. */
export function isUndoPreview(value: unknown, taskId: string): value is UndoPreview {
  const { scope, tasks } = recordOf(value);
  const rows = listOf(tasks).map(recordOf);
  const isCount = (count: unknown) => wholeNumber(count, 0) !== undefined;
  return (
    filledText(scope) !== undefined &&
    rows.every((row) => typeof row.taskId === 'string' && isCount(row.restore) && isCount(row.skip)) &&
    rows.some((row) => row.taskId === taskId)
  );
}

/** What the preview covered is no longer the same. */
export type UndoOutcome = 'scope_changed' | undefined;

export const CHANGE_REFUSALS = ['changed_since', 'already_undone', 'expired', 'folder_gone'] as const;

export type ChangeUndoResult =
  | { status: 'ok'; kind: 'deleted' | 'restored'; path: string }
  | { status: 'refused'; code: (typeof CHANGE_REFUSALS)[number] };

/** What an agent can be asked to look over. */
export interface ReviewTargets {
  base?: string;
  branches: string[];
  commits: { sha: string; title: string }[];
}
