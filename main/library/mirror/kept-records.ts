/**
 * The records of one kind, in the store and in memory alike. They are read when somebody first needs them: the
 * first list of sessions doesn't wait for twenty thousand files.
 */
import type { ResultDeliveryIntent } from '../../account/core-usage/result-deliveries.ts';
import type { LocalStore } from '../../account/stores/local-store.ts';
import { turnOfOthers } from '../../base/turn-of-others.ts';

/** Reads a stored value. One that gives nothing is damaged, and costs only itself. */
export type ReadRecord<Value> = (stored: unknown) => Value | undefined;

export interface LoadedRecords<Value> {
  /** Reads at once whatever is not in memory yet. */
  all: () => Map<string, Value>;
  /** Reads piece by piece, and lets others work in between. */
  load: () => Promise<void>;
}

export interface KeptRecords<Value> extends LoadedRecords<Value> {
  get: (id: string) => Value | undefined;
  /** In one write. */
  save: (
    values: Iterable<readonly [id: string, value: Value]>,
    removed?: readonly string[],
    intents?: readonly ResultDeliveryIntent[],
  ) => void;
  remove: (ids: readonly string[]) => void;
}

/** A few milliseconds of reading. */
const ROWS_AT_A_TIME = 100;

export function loadedRecords<Value>(
  store: LocalStore,
  kind: string,
  read: ReadRecord<Value>,
  atATime = ROWS_AT_A_TIME,
): LoadedRecords<Value> {
  const values = new Map<string, Value>();
  let after: string | undefined = '';
  let loading: Promise<void> | undefined;

  function readMore(): boolean {
    if (after === undefined) return false;
    const rows = store.recordsAfter(kind, after, atATime);
    for (const row of rows) {
      const value = read(row.value);
      if (value !== undefined) values.set(row.id, value);
    }
    after = rows[atATime - 1]?.id;
    return after !== undefined;
  }

  async function readInTurns(): Promise<void> {
    while (readMore()) await turnOfOthers();
  }

  return {
    all() {
      while (readMore());
      return values;
    },
    load() {
      loading ??= readInTurns().finally(() => {
        loading = undefined;
      });
      return loading;
    },
  };
}

export function keptRecords<Value>(
  store: LocalStore,
  kind: string,
  read: ReadRecord<Value>,
  atATime?: number,
): KeptRecords<Value> {
  const { all, load } = loadedRecords(store, kind, read, atATime);

  const save: KeptRecords<Value>['save'] = (values, removed = [], intents = []) => {
    const held = all();
    const upserts = Array.from(values, ([id, value]) => ({ id, value }));
    if (upserts.length === 0 && !removed.some((id) => held.has(id))) return;
    store.saveRecords(kind, upserts, removed, undefined, intents);
    for (const { id, value } of upserts) held.set(id, value);
    for (const id of removed) held.delete(id);
  };

  return { all, load, save, get: (id) => all().get(id), remove: (ids) => save([], ids) };
}
