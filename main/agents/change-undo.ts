export interface UndoPreview {
  /** Names what the undo covers; the undo repeats it. */
  scope: string;
  tasks: { taskId: string; restore: number; skip: number }[];
  readonly [field: string]: unknown;
}

/** What the preview covered is no longer the same. */
export type UndoOutcome = 'scope_changed' | undefined;

export type ChangeUndoResult =
  | { status: 'ok'; kind: 'deleted' | 'restored'; path: string }
  | { status: 'refused'; code: 'changed_since' | 'already_undone' | 'expired' | 'folder_gone' };

/** What an agent can be asked to look over. */
export interface ReviewTargets {
  base?: string;
  branches: string[];
  commits: { sha: string; title: string }[];
}
