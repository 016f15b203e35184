import type { LibraryTodo } from '../../../../main/library/todos/todo.ts';
import { t } from '../../../kit/translator.ts';
import { ProvenanceRow } from '../provenance-row.tsx';

interface PartOfRowProps {
  parent: LibraryTodo;
  done: number;
  total: number;
  onOpen?: () => void;
}

/** Leads from a subtask back to what it is a part of. */
export function PartOfRow({ parent, done, total, onOpen }: PartOfRowProps) {
  return (
    <ProvenanceRow icon="todos" title={parent.title} hint={parent.title} onOpen={onOpen}>
      {t('todos.subtasks.part-of', { done, total })}
    </ProvenanceRow>
  );
}
