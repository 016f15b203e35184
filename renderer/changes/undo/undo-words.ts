/** What is said before and after a turn's changes are put back. */
import type { UndoPreview } from '../../../main/agents/messages/change-undo.ts';
import type { ConversationProvider } from '../../../main/conversation/threads/agent-providers.ts';
import { t } from '../../kit/translator.ts';
import type { UndoneSummary } from '../changed-turn.ts';

const fileChanges = (count: number) => t('agent.undo.file-changes', { count });
const laterMessages = (count: number) => t('agent.undo.later-messages', { count });

export function previewTotal({ tasks }: UndoPreview, of: 'restore' | 'skip'): number {
  return tasks.reduce((sum, task) => sum + task[of], 0);
}

export function previewBody(shown: UndoPreview, provider: ConversationProvider): string {
  const preview = t('agent.undo.preview', {
    restore: fileChanges(previewTotal(shown, 'restore')),
    skip: fileChanges(previewTotal(shown, 'skip')),
  });
  return provider === 'claude' ? t('agent.undo.with-lost', { preview, lost: t('agent.undo.lost') }) : preview;
}

/** What the sheet says for a computer that can't preview an undo. */
export function undoBody(messages: number): string {
  const lost = t('agent.undo.lost');
  if (messages === 0) return t('agent.undo.body-turn', { lost });
  return t('agent.undo.body-later', { later: laterMessages(messages), lost });
}

export function restoredLine({ files, later }: UndoneSummary): string {
  const restored = t('agent.undo.restored', { count: files });
  if (!later) return restored;
  return t('agent.undo.restored-later', {
    restored,
    files: t('agent.changes-pane.file-count', { count: later.files }),
    later: laterMessages(later.messages),
  });
}

export function partialLine(restored: number, skipped: number): string {
  return t('agent.undo.partial', { restored: fileChanges(restored), skipped: fileChanges(skipped) });
}
