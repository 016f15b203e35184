import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { LinkRow } from '../../../kit/lists/link-rows.tsx';
import { t } from '../../../kit/translator.ts';

interface PartOfRowProps {
  parent: LibraryTodo;
  done: number;
  total: number;
  onOpen?: () => void;
}

/** Leads from a subtask back to what it is a part of. */
export function PartOfRow({ parent, done, total, onOpen }: PartOfRowProps) {
  return (
    <LinkRow icon="todos" title={parent.title} onOpen={onOpen}>
      {t('todos.subtasks.part-of', { done, total })}
    </LinkRow>
  );
}
