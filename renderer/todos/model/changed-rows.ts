/**
 * The list is read again at every change, and most changes are to a row or two among thousands. What was worked out
 * for the others still holds.
 */
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';

type Rows = readonly LibraryTodo[];

type Changed = ReadonlyMap<LibraryTodo, LibraryTodo>;

/** Several parts of the list ask the same of the same rows, one after the other. */
let compared: { before: Rows; rows: Rows; changed: Changed | undefined } | undefined;

/** Each row that is another record now, by the one before; nothing where a row came, went or stands elsewhere. */
export function changedRows(before: Rows, rows: Rows): Changed | undefined {
  if (compared?.before !== before || compared.rows !== rows)
    compared = { before, rows, changed: compare(before, rows) };
  return compared.changed;
}

function compare(before: Rows, rows: Rows): Changed | undefined {
  if (before.length !== rows.length) return undefined;
  const changed = new Map<LibraryTodo, LibraryTodo>();
  for (let place = 0; place < rows.length; place++) {
    const [last, row] = [before[place], rows[place]];
    if (last === row) continue;
    if (!last || !row || last.id !== row.id) return undefined;
    changed.set(last, row);
  }
  return changed;
}

/** Whether all that changed says the same in these fields. */
export function keeps(changed: Changed, fields: readonly (keyof LibraryTodo)[]): boolean {
  for (const [last, row] of changed) if (fields.some((field) => last[field] !== row[field])) return false;
  return true;
}

/** Works something out for the whole list, and again only where one of these fields has changed. */
export function onceForFields<Value>(
  fields: readonly (keyof LibraryTodo)[],
  work: (rows: Rows) => Value,
): (rows: Rows) => Value {
  let last: { rows: Rows; value: Value } | undefined;
  return (rows) => {
    const changed = last && changedRows(last.rows, rows);
    const value = last && changed && keeps(changed, fields) ? last.value : work(rows);
    last = { rows, value };
    return value;
  };
}

/** Works something out once for each record. */
export function onceForEach<Value>(work: (todo: LibraryTodo) => Value): (todo: LibraryTodo) => Value {
  const known = new WeakMap<LibraryTodo, { value: Value }>();
  return (todo) => {
    let held = known.get(todo);
    if (!held) {
      held = { value: work(todo) };
      known.set(todo, held);
    }
    return held.value;
  };
}
