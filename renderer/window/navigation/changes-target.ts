/** What an agent changed, or made, in a conversation: all of it, or what one of its tasks did. */
export interface ChangesTarget {
  sessionId: string;
  taskId?: string;
  /** "changes" when absent. */
  tab?: 'changes' | 'files';
  /** The file to select. */
  outputId?: string;
}

/** Whether both show the same, at the same place. */
export function sameTarget(one: ChangesTarget | undefined, other: ChangesTarget | undefined): boolean {
  if (!one || !other) return one === other;
  const { tab = 'changes' } = one;
  return (
    one.sessionId === other.sessionId &&
    one.taskId === other.taskId &&
    tab === (other.tab ?? 'changes') &&
    one.outputId === other.outputId
  );
}
