/** What a move writes: rows never leave their line, which is the top of the list or the steps of one parent. */
import { MAX_REORDER } from '../../../../main/bridge/limits.ts';
import type { InboxSortMode } from '../../../../main/library/settings/todo-settings.ts';
import type { LibraryTodo, TodoPlace } from '../../../../main/library/todos/todo.ts';
import { isOpenTodo } from '../../../kit/todos/done-window.ts';
import type { TodoLayout } from '../todo-layout.ts';
import { treeOrder } from '../todo-tree.ts';
import { rankMove } from './rank-move.ts';

/** Before or after this row of the same line. */
export interface DropTarget {
  id: string;
  after: boolean;
}

/** What a drop changes; none where the move isn't possible. */
export function planDrop(
  layout: TodoLayout,
  moving: readonly string[],
  target: DropTarget,
  sort: InboxSortMode,
): TodoPlace[] | undefined {
  const parent = layout.under.get(moving[0] ?? '');
  const line = lineOf(layout, parent);
  const placed = moveRows(line, moving, target);
  // Somebody has ticked one of them off meanwhile.
  if (placed === line) return undefined;
  const plan =
    sort === 'custom' ? rankMove(line, placed, layout.apart) : keepShownOrder(layout, parent, placed);
  return plan && plan.length <= MAX_REORDER ? plan : undefined;
}

export function lineOf({ openTop, kids }: TodoLayout, parent: string | undefined): readonly LibraryTodo[] {
  return parent === undefined ? openTop : (kids.get(parent) ?? []);
}

export function moveRows(
  line: readonly LibraryTodo[],
  moving: readonly string[],
  { id, after }: DropTarget,
): readonly LibraryTodo[] {
  const ids = new Set(moving);
  const rest = line.filter((row) => !ids.has(row.id));
  const target = rest.findIndex((row) => row.id === id);
  if (target < 0 || rest.length === line.length) return line;
  const moved = line.filter((row) => ids.has(row.id));
  return rest.toSpliced(after ? target + 1 : target, 0, ...moved);
}

/** Makes the order that the list shows the user's own, with the move in it: until now it had another. */
function keepShownOrder(
  { openTop, kids }: TodoLayout,
  parent: string | undefined,
  placed: readonly LibraryTodo[],
): TodoPlace[] {
  const shown =
    parent === undefined ? treeOrder(placed, kids) : treeOrder(openTop, new Map(kids).set(parent, placed));
  return renumber(shown.filter(isOpenTodo));
}

export function renumber(rows: readonly LibraryTodo[]): TodoPlace[] {
  return rows.flatMap(({ id, sortOrder }, place) => (sortOrder === place ? [] : [{ id, sortOrder: place }]));
}
