import { MAX_TITLE } from '../../../main/bridge/limits.ts';
import { SECTION_NAME_MAX } from '../../../main/shell/thread-order/thread-order.ts';
import { ConfirmSheet } from '../../kit/layers/confirm-sheet.tsx';
import { NameSheet } from '../../kit/layers/name-sheet.tsx';
import { t } from '../../kit/translator.ts';
import type { ThreadEntry } from '../threads/thread-entries.ts';
import { deleteWarning, titleOf } from '../threads/thread-facts.ts';
import type { ThreadWrites } from './thread-writes.ts';

export type ThreadSheet =
  | { kind: 'delete'; entries: readonly ThreadEntry[] }
  | { kind: 'rename-thread'; entry: ThreadEntry }
  | { kind: 'new-section'; entries: readonly ThreadEntry[] }
  | { kind: 'rename-section'; id: string; name: string };

interface ThreadSheetsProps {
  sheet: ThreadSheet;
  writes: ThreadWrites;
  onDeleteThreads: (ids: string[]) => void;
  onClearPick: () => void;
  onClose: () => void;
}

/** The name or the confirmation that a choice in a menu still needs. */
export function ThreadSheets({ sheet, writes, onDeleteThreads, onClearPick, onClose }: ThreadSheetsProps) {
  const section = { label: t('sidebar.section-label'), maxLength: SECTION_NAME_MAX, onClose };
  switch (sheet.kind) {
    case 'delete':
      return (
        <ConfirmSheet
          title={t('sidebar.delete-topics-title', { count: sheet.entries.length })}
          body={deleteWarning(sheet.entries)}
          confirm={t('sidebar.delete-count', { count: sheet.entries.length })}
          onCancel={onClose}
          onConfirm={() => {
            onClose();
            onClearPick();
            onDeleteThreads(sheet.entries.map(({ id }) => id));
          }}
        />
      );
    case 'rename-thread':
      return (
        <NameSheet
          title={t('sidebar.rename-title')}
          label={t('sidebar.rename-label')}
          value={titleOf(sheet.entry)}
          maxLength={MAX_TITLE}
          onSave={(title) => writes.renameThread(sheet.entry, title)}
          onClose={onClose}
        />
      );
    case 'new-section':
      return (
        <NameSheet
          {...section}
          title={t('sidebar.section-new-title')}
          onSave={(name) => {
            onClearPick();
            writes.createSection(name, sheet.entries);
          }}
        />
      );
    case 'rename-section':
      return (
        <NameSheet
          {...section}
          title={t('sidebar.section-rename-title')}
          value={sheet.name}
          onSave={(name) => writes.changeOrder({ kind: 'rename', id: sheet.id, name })}
        />
      );
  }
}
