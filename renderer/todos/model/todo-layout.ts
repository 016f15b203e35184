/** Which to-do is drawn where: at the top of its section, or as a step under its parent. */
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { isOpenTodo } from '../../kit/todos/done-window.ts';
import { changedRows } from './changed-rows.ts';
import { isInGroup, type TodoTree } from './todo-tree.ts';

export interface TodoLayout {
  openTop: readonly LibraryTodo[];
  doneTop: readonly LibraryTodo[];
  /** The steps that are drawn under each parent. */
  kids: ReadonlyMap<string, readonly LibraryTodo[]>;
  /** The parent that a step is drawn under. */
  under: ReadonlyMap<string, string>;
  /** Of the open rows at the top, those that are steps of something all the same. */
  apart: ReadonlySet<string>;
}

type Branches = Pick<TodoTree, 'parentOf' | 'childrenOf'>;

/**
 * Lays one list out again and again. Most changes are to rows that neither have steps nor are one: then all groups stay
 * as they are.
 */
export function createLayouts(isListedDone: (row: LibraryTodo) => boolean) {
  let last: { parentOf: Branches['parentOf']; all: readonly LibraryTodo[]; groups: Groups } | undefined;

  return (tree: Branches, all: readonly LibraryTodo[]): TodoLayout => {
    const changed = last?.parentOf === tree.parentOf ? changedRows(last.all, all) : undefined;
    const isSame = changed && ![...changed.values()].some((row) => isInGroup(tree, row));
    const groups = last && isSame ? last.groups : groupsIn(tree, all, isListedDone);
    last = { parentOf: tree.parentOf, all, groups };
    const [openTop, doneTop]: [LibraryTodo[], LibraryTodo[]] = [[], []];
    for (const row of all) {
      // Most rows are no steps, and thousands of lookups take their time.
      if (row.parentId !== undefined && groups.under.has(row.id)) continue;
      if (isOpenTodo(row)) openTop.push(row);
      else if (row.state === 'done' && isListedDone(row)) doneTop.push(row);
    }
    return { ...groups, openTop, doneTop };
  };
}

type Groups = Pick<TodoLayout, 'kids' | 'under' | 'apart'>;

/** A parent keeps its done steps, however long ago that was; a step that is still open outlives a done parent. */
function groupsIn(
  tree: Branches,
  all: readonly LibraryTodo[],
  isListedDone: (row: LibraryTodo) => boolean,
): Groups {
  const parents = all.filter(({ id }) => tree.childrenOf.has(id));
  const openParents = new Set(parents.filter(isOpenTodo).map(({ id }) => id));
  const doneParents = new Set(
    parents.filter((row) => row.state === 'done' && isListedDone(row)).map(({ id }) => id),
  );
  const kids = new Map<string, LibraryTodo[]>();
  const under = new Map<string, string>();
  const apart = new Set<string>();
  for (const row of all) {
    const parent = parentIn(tree, row);
    if (parent === undefined) continue;
    if (!openParents.has(parent) && !(row.state === 'done' && doneParents.has(parent))) {
      if (isOpenTodo(row)) apart.add(row.id);
      continue;
    }
    under.set(row.id, parent);
    const siblings = kids.get(parent);
    if (siblings) siblings.push(row);
    else kids.set(parent, [row]);
  }
  return { kids, under, apart };
}

/** The layout of last time wherever every row stands where it stood. */
export function sameLayout(before: TodoLayout, layout: TodoLayout): TodoLayout {
  const { openTop, doneTop, kids, apart } = layout;
  const isSame =
    hasSame(before.openTop, openTop) &&
    hasSame(before.doneTop, doneTop) &&
    before.kids.size === kids.size &&
    before.apart.size === apart.size &&
    [...kids].every(([id, rows]) => hasSame(before.kids.get(id) ?? [], rows)) &&
    [...apart].every((id) => before.apart.has(id));
  return isSame ? before : layout;
}

function hasSame(before: readonly LibraryTodo[], rows: readonly LibraryTodo[]): boolean {
  if (before.length !== rows.length) return false;
  for (let place = 0; place < rows.length; place++) if (before[place] !== rows[place]) return false;
  return true;
}

export function parentIn({ parentOf }: Pick<TodoTree, 'parentOf'>, row: LibraryTodo): string | undefined {
  return row.parentId === undefined ? undefined : parentOf.get(row.id);
}

/** Those of the rows that have steps, by their ids. */
export function parentsAmong(
  rows: readonly LibraryTodo[],
  { childrenOf }: Pick<TodoTree, 'childrenOf'>,
): ReadonlySet<string> {
  const parents = new Set<string>();
  if (childrenOf.size > 0) for (const { id } of rows) if (childrenOf.has(id)) parents.add(id);
  return parents;
}

/** By when something of each open parent is due, where that is before its own day. Every open step counts. */
export function groupDue({
  childrenOf,
  byId,
}: Pick<TodoTree, 'childrenOf' | 'byId'>): ReadonlyMap<string, string> {
  const days = new Map<string, string>();
  for (const [id, children] of childrenOf) {
    const parent = byId.get(id);
    if (!parent || !isOpenTodo(parent)) continue;
    let earliest = parent.due;
    for (const child of children) {
      if (child.due && isOpenTodo(child) && !(earliest && earliest <= child.due)) earliest = child.due;
    }
    if (earliest && earliest !== parent.due) days.set(id, earliest);
  }
  return days;
}
