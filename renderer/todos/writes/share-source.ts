import type { TodoDetail } from '../../../main/library/todos/todo.ts';
import type { ShareSource } from '../sharing/share-task-sheet.tsx';

/** What a contact gets of a to-do. */
export function shareSourceOf({ item, note, source }: TodoDetail): ShareSource {
  const { id, title, due, priority } = item;
  return {
    title,
    message: note,
    sourceTodoId: id,
    sourceSessionId: source?.sessionId,
    todo: due || priority ? { due, priority } : undefined,
  };
}
