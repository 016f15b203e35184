import type { WorkCard } from '../../../main/library/transcript/work-card.ts';
import type { AskItem } from '../detail-head/ask-pane.ts';

/** What a card about a run is about: its to-do, or the automation that began it. */
export function runItemOf({
  kind,
  inboxItemId,
  scheduledTaskId,
  title,
}: Pick<WorkCard, 'kind' | 'inboxItemId' | 'scheduledTaskId' | 'title'>): AskItem | undefined {
  const isTodo = kind === 'todo';
  const id = isTodo ? inboxItemId : scheduledTaskId;
  return id ? { kind: isTodo ? 'todo' : 'automation', id, title } : undefined;
}
