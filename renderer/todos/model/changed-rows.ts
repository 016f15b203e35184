/**
 * The list is read again at every change, and most changes are to a row or two among thousands. What was worked out
 * for the others still holds.
 */
import { instantOf } from '../../../main/base/values/instants.ts';
import type { LibraryTodo } from '../../../main/library/todos/todo.ts';

type Rows = readonly LibraryTodo[];

type Changed = ReadonlyMap<LibraryTodo, LibraryTodo>;

/** Several parts of the list ask the same of the same rows, one after the other. */
let compared: { before: Rows; rows: Rows; changed: Changed | undefined } | undefined;

/** The rows that are other records now, by the ones before; nothing where a row came, went or stands elsewhere. */
export function changedRows(before: Rows, rows: Rows): Changed | undefined {
  if (compared?.before !== before || compared.rows !== rows)
    compared = { before, rows, changed: compare(before, rows) };
  return compared.changed;
}

function compare(before: Rows, rows: Rows): Changed | undefined {
  if (before.length !== rows.length) return undefined;
  const changed = new Map<LibraryTodo, LibraryTodo>();
  for (let place = 0; place < rows.length; place++) {
    // Nearly all are the very same, and to take each pair out first would take longer than to look.
    if (before[place] === rows[place]) continue;
    const [last, row] = [before[place], rows[place]];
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

const STAMPS: ReadonlySet<string> = new Set(['updatedAt', 'completedAt']);
const MOMENT_MS = 60_000;

/**
 * The back end stamps a to-do once more as soon as it hears of a change. No row moves for that moment, and so the rows
 * before still say where each stands.
 */
export function withoutNewStamps(before: Rows, rows: Rows): Rows {
  const changed = changedRows(before, rows);
  return changed && [...changed].every(([last, row]) => isOnlyStamped(last, row)) ? before : rows;
}

function isOnlyStamped(last: LibraryTodo, row: LibraryTodo): boolean {
  const fields = Object.keys({ ...last, ...row }) as (keyof LibraryTodo)[];
  return fields.every((field) => {
    const [before, now] = [last[field], row[field]];
    return before === now || (STAMPS.has(field) && isSameMoment(before, now));
  });
}

function isSameMoment(one: unknown, other: unknown): boolean {
  return Math.abs((instantOf(one) ?? Number.NaN) - (instantOf(other) ?? Number.NaN)) < MOMENT_MS;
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
