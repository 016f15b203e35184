/** What is said before and after a turn's changes are put back. It is said in English everywhere. */
import type { UndoPreview } from '../../../main/agents/messages/change-undo.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import type { UndoOffer } from '../../conversation/changes/changed-files.ts';
import type { UndoneSummary } from '../changed-turn.ts';

const LOST = 'Anything you changed in these files since is lost.';

export function counted(count: number, noun: string): string {
  return `${count} ${noun}${count === 1 ? '' : 's'}`;
}

export function undoLabel({ later }: UndoOffer): string {
  return later ? 'Undo from this turn' : 'Undo this turn';
}

export function previewTotal({ tasks }: UndoPreview, of: 'restore' | 'skip'): number {
  return tasks.reduce((sum, task) => sum + task[of], 0);
}

export function previewBody(preview: UndoPreview, provider: ConversationProvider): string {
  const changes = (of: 'restore' | 'skip') => counted(previewTotal(preview, of), 'file change');
  const body = `From this message onward: ${changes('restore')} to restore · ${changes('skip')} to skip.`;
  return provider === 'claude' ? `${body} ${LOST}` : body;
}

/** What the sheet says for a computer that can't preview an undo. */
export function undoBody(laterMessages: number): string {
  if (laterMessages === 0) return `Restore the files Claude changed in this message? ${LOST}`;
  const later = counted(laterMessages, 'later message');
  return `This also undoes ${later}. Everything Claude changed from this message on goes back to how it was before it. ${LOST}`;
}

export function restoredLine({ files, later }: UndoneSummary): string {
  const restored = `${counted(files, 'file')} restored`;
  if (!later) return restored;
  return `${restored}, ${counted(later.files, 'file')} from ${counted(later.messages, 'later message')}`;
}

export function partialLine(restored: number, skipped: number): string {
  return `${counted(restored, 'file change')} restored · ${counted(skipped, 'file change')} skipped`;
}
