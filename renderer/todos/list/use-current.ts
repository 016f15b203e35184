import { useMemo, useState } from 'react';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { useStaysForWords } from '../../kit/page/use-stays-for-words.ts';

/** The to-do beside the list. One that goes while somebody writes in it stays until they turn to another. */
export function useCurrent(
  rows: readonly LibraryTodo[],
  focusId: string | undefined,
  selectedId: string | undefined,
): LibraryTodo | undefined {
  const listed = useMemo(() => rows.find(({ id }) => id === focusId), [rows, focusId]);
  const [last, setLast] = useState({ todo: listed, selectedId });
  const { todo } = last;
  const isGone =
    todo !== undefined &&
    todo.id !== listed?.id &&
    selectedId === last.selectedId &&
    !rows.some(({ id }) => id === todo.id);
  if (useStaysForWords(isGone)) return todo;
  if (todo !== listed || selectedId !== last.selectedId) setLast({ todo: listed, selectedId });
  return listed;
}
