/** What the screens of the to-dos ask of the tree that a to-do and its steps make. */
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { canHaveSubtasks, type TodoTree } from '../../kit/todos/subtasks.ts';

export {
  canHaveSubtasks,
  effectiveParentId,
  type GrowingTree,
  type TodoTree,
  todoGroups,
  todoGroups as buildTodoTree,
} from '../../kit/todos/subtasks.ts';

/** Whether it has steps, or is one. */
export function isInGroup(
  { parentOf, childrenOf }: Pick<TodoTree, 'parentOf' | 'childrenOf'>,
  { id }: Pick<LibraryTodo, 'id'>,
): boolean {
  return parentOf.has(id) || childrenOf.has(id);
}

/** A to-do with steps of its own can't become one. */
export function canMoveUnder(row: LibraryTodo, parent: LibraryTodo, tree: TodoTree): boolean {
  return row.id !== parent.id && canHaveSubtasks(parent, tree.byId) && !tree.childrenOf.has(row.id);
}

export interface SubtaskProgress {
  done: number;
  total: number;
}

export function subtaskProgress(children: readonly LibraryTodo[]): SubtaskProgress {
  return { done: children.filter(({ state }) => state === 'done').length, total: children.length };
}

/** Each row, followed by its steps. */
export function treeOrder(
  top: readonly LibraryTodo[],
  childrenOf: ReadonlyMap<string, readonly LibraryTodo[]>,
): LibraryTodo[] {
  return top.flatMap((row) => [row, ...(childrenOf.get(row.id) ?? [])]);
}
