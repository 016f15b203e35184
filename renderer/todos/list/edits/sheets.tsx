import type { LibraryTodo, TodoDetail } from '../../../../main/library/todos/todo.ts';
import { ConfirmSheet } from '../../../kit/layers/confirm-sheet.tsx';
import { NameSheet, NewTagSheet } from '../../../kit/layers/name-sheet.tsx';
import { t } from '../../../kit/translator.ts';
import { MoveUnderSheet } from '../../detail/subtasks/move-under-sheet.tsx';
import { ShareTaskSheet } from '../../sharing/share-task-sheet.tsx';
import { shareSourceOf } from '../../writes/share-source.ts';
import type { TodoEdits } from '../../writes/use-todo-edits.ts';

type Rows = readonly LibraryTodo[];

/** What the list asks before it goes on. */
export type OpenSheet =
  | { kind: 'delete' | 'tag'; rows: Rows }
  | { kind: 'owner'; row: LibraryTodo }
  | { kind: 'share'; detail: TodoDetail }
  | { kind: 'move'; rows: Rows; choices: Rows; current?: string };

const MAX_NAME = 80;

interface ListSheetProps {
  sheet: OpenSheet;
  edits: TodoEdits;
  onMoveUnder: (rows: Rows, parentId: string) => void;
  onClose: () => void;
}

export function ListSheet({ sheet, edits, onMoveUnder, onClose }: ListSheetProps) {
  switch (sheet.kind) {
    case 'delete': {
      const count = sheet.rows.length;
      return (
        <ConfirmSheet
          title={t('todos.delete-title', { count })}
          body={count === 1 ? t('todos.delete-body-one') : t('todos.delete-body')}
          confirm={t('sessions.delete-count', { count })}
          onConfirm={() => {
            onClose();
            edits.delete(sheet.rows);
          }}
          onCancel={onClose}
        />
      );
    }
    case 'tag': {
      const count = sheet.rows.length;
      return (
        <NewTagSheet
          what={count === 1 ? t('todos.this-todo') : t('todos.count', { count })}
          onAdd={(name) => edits.addTagTo(sheet.rows, name)}
          onClose={onClose}
        />
      );
    }
    case 'owner':
      return (
        <NameSheet
          title={t('todos.owner.who')}
          label={t('todos.owner.their-name')}
          placeholder={t('todos.owner.their-name')}
          maxLength={MAX_NAME}
          onSave={(name) => edits.owner(sheet.row, { kind: 'name', name })}
          onClose={onClose}
        />
      );
    case 'share':
      return <ShareTaskSheet source={shareSourceOf(sheet.detail)} onClose={onClose} />;
    case 'move': {
      const { rows, choices, current } = sheet;
      const [only, ...others] = rows;
      return (
        <MoveUnderSheet
          what={only && others.length === 0 ? only.title : t('todos.count', { count: rows.length })}
          choices={choices}
          current={current}
          onPick={(parentId) => {
            onClose();
            onMoveUnder(rows, parentId);
          }}
          onClose={onClose}
        />
      );
    }
  }
}
