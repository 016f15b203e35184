/** To-dos have one level of steps: a subtask holds none of its own. */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';

type TodosById = ReadonlyMap<string, LibraryTodo>;

export interface TodoTree {
  parentOf: ReadonlyMap<string, string>;
  /** In the order of the rows. */
  childrenOf: ReadonlyMap<string, readonly LibraryTodo[]>;
  byId: TodosById;
}

/** For who keeps it up to date. */
export interface GrowingTree extends TodoTree {
  childrenOf: Map<string, readonly LibraryTodo[]>;
  byId: Map<string, LibraryTodo>;
}

export function todoGroups(rows: readonly LibraryTodo[]): GrowingTree {
  const byId = new Map(rows.map((row) => [row.id, row]));
  const parentOf = new Map<string, string>();
  const childrenOf = new Map<string, LibraryTodo[]>();
  for (const row of rows) {
    const parentId = row.state === 'dismissed' ? undefined : effectiveParentId(row, byId);
    if (parentId === undefined) continue;
    parentOf.set(row.id, parentId);
    const children = childrenOf.get(parentId);
    if (children) children.push(row);
    else childrenOf.set(parentId, [row]);
  }
  return { parentOf, childrenOf, byId };
}

export function effectiveParentId(row: LibraryTodo, byId: TodosById): string | undefined {
  const parent = parentRow(row, byId);
  return parent && canHaveSubtasks(parent, byId) ? parent.id : undefined;
}

export function canHaveSubtasks(row: LibraryTodo, byId: TodosById): boolean {
  return isLiveTodo(row) && !isLiveTodo(parentRow(row, byId));
}

function parentRow({ id, parentId }: LibraryTodo, byId: TodosById): LibraryTodo | undefined {
  return parentId === undefined || parentId === id ? undefined : byId.get(parentId);
}

function isLiveTodo(row: LibraryTodo | undefined): boolean {
  return row !== undefined && row.state !== 'dismissed' && (row.type ?? 'todo') === 'todo';
}

/** The order that the user gave them; where they gave none, the newest first. */
export function compareManualOrder(one: LibraryTodo, other: LibraryTodo): number {
  return (one.sortOrder ?? 0) - (other.sortOrder ?? 0) || compareSamePlace(one, other);
}

/** The order of subtasks that share a number. */
export function compareSamePlace(one: LibraryTodo, other: LibraryTodo): number {
  const newerFirst = (instantOf(other.createdAt) ?? Number.NaN) - (instantOf(one.createdAt) ?? Number.NaN);
  return newerFirst || Number(one.id > other.id) - Number(one.id < other.id);
}
