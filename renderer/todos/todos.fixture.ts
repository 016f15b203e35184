import type { LibraryTodo } from '../../main/library/todos/todo.ts';

export function todo(id: string, fields: Partial<LibraryTodo> = {}): LibraryTodo {
  return { id, title: id, state: 'open', executionQueued: false, ...fields };
}

export function idsOf(rows: readonly { id: string }[]): string {
  return rows.map(({ id }) => id).join(' ');
}
