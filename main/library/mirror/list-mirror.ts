/**
 * One list of the back end on this computer. While a change of a row travels, the row is held: readers see the
 * change, and what the back end says meanwhile only moves the truth behind it, which shows when the hold ends.
 */
import { SYNC_FROM_START } from '../../account/back-end/sessions.ts';
import type { LocalStore } from '../../account/stores/local-store.ts';
import { oneAtATime } from '../../base/one-at-a-time.ts';
import type { ListKind } from '../library-operations.ts';
import { loadedRecords, type ReadRecord } from './kept-records.ts';

export interface MirroredRow {
  readonly id: string;
}

export interface HeldEntry<Row> {
  readonly token: number;
  /** What readers see; none hides the row. */
  readonly value: Row | undefined;
  /** The newest row that the back end confirmed. */
  truth: Row | undefined;
}

export interface ListMirror<Row extends MirroredRow> {
  readonly kind: ListKind;
  /** The rows as readers see them. */
  items: () => ReadonlyMap<string, Row>;
  get: (id: string) => Row | undefined;
  /** The row as the back end has it, as far as is known. */
  truth: (id: string) => Row | undefined;
  readonly held: ReadonlyMap<string, HeldEntry<Row>>;
  load: () => Promise<void>;

  /** Where the next pull starts. */
  since: () => string;
  /** It was pulled into this store, in this run or an earlier one. */
  hydrated: () => boolean;
  /** It was pulled in this run of this sign-in. */
  synced: boolean;
  syncing?: Promise<void>;
  /** The list's writes go out one after another. */
  writing: ReturnType<typeof oneAtATime>;

  /** Stores what the back end said, in one write with a new mark, and answers whether any row changed by it. */
  save: (rows: readonly Row[], removed?: readonly string[], since?: string) => boolean;
  /** Takes a row for the truth until the back end's next one comes, without storing it. */
  assume: (row: Row) => void;
  hold: (id: string, value: Row | undefined) => number;
  /** Ends a hold, unless a later one has taken its place. */
  release: (id: string, token: number) => void;
  /** Forgets a row that has left the store, and its hold. */
  drop: (id: string) => void;
}

export function mirror<Row extends MirroredRow>(
  store: LocalStore,
  kind: ListKind,
  read: ReadRecord<Row>,
  storedMark: string | undefined,
): ListMirror<Row> {
  const { all, load } = loadedRecords(store, kind, read);
  const held = new Map<string, HeldEntry<Row>>();
  let mark = storedMark;
  let lastToken = 0;

  function show(id: string, row: Row | undefined): void {
    if (row) all().set(id, row);
    else all().delete(id);
  }

  function truth(id: string): Row | undefined {
    return held.has(id) ? held.get(id)?.truth : all().get(id);
  }

  function confirm(id: string, row: Row | undefined): void {
    const entry = held.get(id);
    if (entry) entry.truth = row;
    else show(id, row);
  }

  return {
    kind,
    held,
    load,
    truth,
    items: all,
    get: (id) => all().get(id),
    since: () => mark ?? SYNC_FROM_START,
    hydrated: () => mark !== undefined,
    synced: false,
    writing: oneAtATime(),

    save(rows, removed = [], since = mark) {
      const upserts = rows.map((row) => ({ id: row.id, value: row }));
      const changed = store.saveRecords(kind, upserts, removed, since === mark ? undefined : since);
      for (const row of rows) confirm(row.id, row);
      for (const id of removed) confirm(id, undefined);
      mark = since;
      return changed > 0;
    },
    assume: (row) => confirm(row.id, row),
    hold(id, value) {
      lastToken += 1;
      held.set(id, { token: lastToken, value, truth: truth(id) });
      show(id, value);
      return lastToken;
    },
    release(id, token) {
      const entry = held.get(id);
      if (entry?.token !== token) return;
      held.delete(id);
      show(id, entry.truth);
    },
    drop(id) {
      held.delete(id);
      show(id, undefined);
    },
  };
}
