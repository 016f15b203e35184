/** The orders of the list. Every one leaves rows that it doesn't tell apart as they were: the newest first. */
import type { InboxSortMode } from '../../../main/library/settings/todo-settings.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';
import { compareManualOrder } from '../../kit/todos/subtasks.ts';

import { changedRows, keeps } from './changed-rows.ts';

type Comparison = (one: LibraryTodo, other: LibraryTodo) => number;

const PRIORITY_RANK = { high: 0, normal: 1, low: 2 };

const byDue: Comparison = ({ due: one }, { due: other }) => {
  if (one === other) return 0;
  if (!one || !other) return one ? -1 : 1;
  return one < other ? -1 : 1;
};

const byPriority: Comparison = ({ priority: one = 'normal' }, { priority: other = 'normal' }) =>
  (PRIORITY_RANK[one] ?? 1) - (PRIORITY_RANK[other] ?? 1);

const COMPARISONS: Record<Exclude<InboxSortMode, 'added'>, Comparison> = {
  custom: compareManualOrder,
  due: (one, other) => byDue(one, other) || byPriority(one, other),
  priority: (one, other) => byPriority(one, other) || byDue(one, other),
};

export function sortTodos(todos: readonly LibraryTodo[], sort: InboxSortMode): readonly LibraryTodo[] {
  return sort === 'added' ? todos : todos.toSorted(COMPARISONS[sort]);
}

type GroupDue = ReadonlyMap<string, string>;

/** A parent stands where the first of its steps is due. */
function byGroups(
  sorted: readonly LibraryTodo[],
  sort: InboxSortMode,
  due: GroupDue,
): readonly LibraryTodo[] {
  if (due.size === 0 || (sort !== 'due' && sort !== 'priority')) return sorted;
  const own = new Map<LibraryTodo, LibraryTodo>();
  const asGroups = sorted.map((row) => {
    const day = due.get(row.id);
    if (day === undefined) return row;
    const group = { ...row, due: day };
    own.set(group, row);
    return group;
  });
  return sortTodos(asGroups, sort).map((row) => own.get(row) ?? row);
}

const ORDERED_BY = ['due', 'priority', 'sortOrder', 'createdAt'] as const;

interface Sorted {
  rows: readonly LibraryTodo[];
  sort: InboxSortMode;
  due: GroupDue;
  /** Each by its own day. */
  own: readonly LibraryTodo[];
  sorted: readonly LibraryTodo[];
}

/** Sorts one list again and again. Most changes move no row, or only a parent: then the order of last time does. */
export function createSorting() {
  let last: Sorted | undefined;

  function sortAgain(rows: readonly LibraryTodo[], sort: InboxSortMode, due: GroupDue): Sorted {
    const changed = last?.sort === sort ? changedRows(last.rows, rows) : undefined;
    if (!last || !changed || !keeps(changed, ORDERED_BY)) {
      // No two rows are alike in the user's own order, and what is almost in order is sorted quickly.
      const own = sortTodos(
        last && changed && sort === 'custom' ? withChanged(last.own, changed) : rows,
        sort,
      );
      return { rows, sort, due, own, sorted: byGroups(own, sort, due) };
    }
    const own = withChanged(last.own, changed);
    const sorted = saysTheSame(last.due, due) ? withChanged(last.sorted, changed) : byGroups(own, sort, due);
    return { rows, sort, due, own, sorted };
  }

  return (rows: readonly LibraryTodo[], sort: InboxSortMode, due: GroupDue): readonly LibraryTodo[] => {
    last = sortAgain(rows, sort, due);
    return last.sorted;
  };
}

/** The days of last time wherever nothing is due on another one. */
export function sameDue(before: GroupDue, due: GroupDue): GroupDue {
  return saysTheSame(before, due) ? before : due;
}

function saysTheSame(one: GroupDue, other: GroupDue): boolean {
  if (one === other) return true;
  if (one.size !== other.size) return false;
  for (const [id, day] of one) if (other.get(id) !== day) return false;
  return true;
}

const FEW = 20;

/** To look for a few is faster than to ask for each of thousands whether it's one of them. */
function withChanged(
  rows: readonly LibraryTodo[],
  changed: ReadonlyMap<LibraryTodo, LibraryTodo>,
): readonly LibraryTodo[] {
  if (changed.size > FEW) return rows.map((row) => changed.get(row) ?? row);
  const all = [...rows];
  for (const [last, row] of changed) all[all.indexOf(last)] = row;
  return all;
}
