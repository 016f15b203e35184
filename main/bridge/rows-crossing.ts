/**
 * A window follows lists of thousands of rows, and most changes concern one of them. Taking all in again would hold the
 * page for many frames. So the page says which edition of a list it has, and only what differs from it crosses.
 */
import { inBatches } from '../base/values/batches.ts';

interface Row {
  id?: string;
  sessionId?: string;
  key?: string;
}

export interface RowChanges<Changed> {
  edition: number;
  changed: [place: number, row: Changed][];
  /** The ids of all rows, unless the same ones stand in the same order. */
  order?: string[];
}

/**
 * How they cross. Of a record the bridge copies value by value, and of a text all at once; and a page reads one part
 * after the other, so that nobody waits for thousands of rows.
 */
export interface PackedChanges<Changed> extends Omit<RowChanges<Changed>, 'changed'> {
  parts: Packed<RowChanges<Changed>['changed']>[];
}

type Packed<Value> = string & { readonly holds?: Value };

const ROWS_IN_A_PART = 1000;

export interface Edition<Kept> {
  edition: number;
  rows: Kept[];
}

/**
 * The core's side, for any number of windows: it notes in which edition each row last changed. Of a row it keeps only
 * a mark that another one has as soon as it says something else, since this outlives the sign-in.
 */
export function tellingChanges<Told extends Row>(markOf: (row: Told) => unknown) {
  let edition = 0;
  let orderedIn = 0;
  let told = new Map<string, { mark: unknown; place: number; since: number }>();

  return (rows: readonly Told[], had = 0): RowChanges<Told> => {
    const before = told;
    told = new Map();
    edition++;
    if (rows.length !== before.size) orderedIn = edition;
    const changed: RowChanges<Told>['changed'] = [];
    for (const [place, row] of rows.entries()) {
      const mark = markOf(row);
      const last = before.get(idOf(row));
      const since = last && last.mark === mark ? last.since : edition;
      told.set(idOf(row), { mark, place, since });
      if (last?.place !== place) orderedIn = edition;
      if (since > had) changed.push([place, row]);
    }
    return had === 0 || had >= orderedIn ? { edition, changed } : { edition, changed, order: rows.map(idOf) };
  };
}

/** Marks each record by a number, for lists that answer the very same record as long as a row says the same. */
export function numberingRecords(): (record: object) => number {
  const numbers = new WeakMap<object, number>();
  let last = 0;
  return (record) => {
    const known = numbers.get(record);
    if (known !== undefined) return known;
    numbers.set(record, ++last);
    return last;
  };
}

export async function packed<Changed>(
  { changed, ...news }: RowChanges<Changed>,
  letOthersWork: () => Promise<void>,
): Promise<PackedChanges<Changed>> {
  const parts: PackedChanges<Changed>['parts'] = [];
  for (const part of inBatches(changed, ROWS_IN_A_PART)) {
    if (parts.length > 0) await letOthersWork();
    parts.push(JSON.stringify(part) as Packed<typeof changed>);
  }
  return { ...news, parts };
}

export async function unpacked<Changed>(
  { parts, ...news }: PackedChanges<Changed>,
  letOthersWork: () => Promise<void>,
): Promise<RowChanges<Changed>> {
  const changed: RowChanges<Changed>['changed'] = [];
  for (const part of parts) {
    if (changed.length > 0) await letOthersWork();
    changed.push(...(JSON.parse(part) as typeof changed));
  }
  return { ...news, changed };
}

/** The page's side. Rows that didn't change stay the very same ones, and so does the list without any change. */
export function withChanges<Kept extends Row>(
  known: Kept[],
  { edition, changed, order }: RowChanges<Kept>,
): Edition<Kept> {
  if (order) {
    const byId = new Map([...known, ...changed.map(([, row]) => row)].map((row) => [idOf(row), row]));
    return { edition, rows: order.flatMap((id) => byId.get(id) ?? []) };
  }
  if (changed.length === 0) return { edition, rows: known };
  const rows = [...known];
  for (const [place, row] of changed) rows[place] = row;
  return { edition, rows };
}

function idOf({ id, sessionId, key }: Row): string {
  return id ?? sessionId ?? key ?? '';
}
