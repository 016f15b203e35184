/*
 * Asks in a searchable sheet which to-do others should become a part of, and answers with its id.
 * Moving them is up to the caller.
 */
import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { PickSheet } from '../../../kit/layers/pick-sheet.tsx';
import { t } from '../../../kit/translator.ts';

interface MoveUnderSheetProps {
  /** What moves, in words. */
  what: string;
  /**
   * Offered as they come, in this order: the caller decides which to-dos may be a parent.
   */
  choices: readonly LibraryTodo[];
  /** The to-do that all of them are a part of already. */
  current?: string;
  onPick: (parentId: string) => void;
  onClose: () => void;
}

export function MoveUnderSheet({ what, choices, current, onPick, onClose }: MoveUnderSheetProps) {
  return (
    <PickSheet
      title={t('todos.subtasks.move-under')}
      subtitle={what}
      find={t('todos.subtasks.find')}
      icon="circle"
      choices={choices.map(({ id, title }) => ({ id, name: title }))}
      current={current}
      noMatch={(query) => t('todos.subtasks.no-match', { query })}
      onPick={onPick}
      onClose={onClose}
    />
  );
}
