/** What an agent changed, or made, in a conversation: all of it, or what one of its tasks did. */
export interface ChangesTarget {
  sessionId: string;
  taskId?: string;
  /** "changes" when absent. */
  tab?: 'changes' | 'files';
  /** The file to select. */
  outputId?: string;
}

/** Whether both say the same, field by field. */
export function sameChanges(one: ChangesTarget | undefined, other: ChangesTarget | undefined): boolean {
  if (!one || !other) return one === other;
  return (
    one.sessionId === other.sessionId &&
    one.taskId === other.taskId &&
    one.tab === other.tab &&
    one.outputId === other.outputId
  );
}

/** Whether both show the same. */
export function sameTarget(one: ChangesTarget | undefined, other: ChangesTarget | undefined): boolean {
  return sameChanges(withTab(one), withTab(other));
}

function withTab(target: ChangesTarget | undefined): ChangesTarget | undefined {
  return target && { ...target, tab: target.tab ?? 'changes' };
}
