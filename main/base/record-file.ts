/**
 * Small sets of keyed values that must survive a restart: one JSON object in one file, read once and written
 * whole, beside the old file and then over it, so that a reader never meets half of one. Most settings of the
 * application live in such files.
 */
import { readFileSync } from 'node:fs';
import { moveFileSync, patientlySync, replaceFileSync } from './replace-file.ts';

export interface RecordFile<Value> {
  get: (key: string) => Value | undefined;
  /** The record itself, for reading only. */
  all: () => Readonly<Record<string, Value>>;
  /** One that fails holds until the next start, and is written with the next change. */
  set: (key: string, value: Value) => void;
  delete: (key: string) => void;
  /** Several changes in one write. A key given no value is removed. */
  update: (changes: Record<string, Value | undefined>) => void;
}

export interface RecordFileOptions {
  /** For bookkeeping that must not be guessed at: written through to the disk, and asking fails while it can't be read. */
  durable?: boolean;
}

/** What a read says of a file that another program has to itself, or of a process with too many files open. */
const NOT_NOW: readonly unknown[] = ['EBUSY', 'EPERM', 'EMFILE', 'ENFILE'];

export function createRecordFile<Value>(
  path: string,
  isValue: (value: unknown) => value is Value,
  { durable = false }: RecordFileOptions = {},
): RecordFile<Value> {
  let loaded: Record<string, Value> | undefined;
  /** Entries in a form that only another version knows. They stay for it, until their key is written here. */
  let foreign: Record<string, unknown> = {};
  /** What was set while the file could not be read. */
  const ahead: Record<string, Value> = {};
  let wasTried = false;
  let isDamaged = false;

  /** A file that can't be read now is no empty one: this fails, and the next access reads it again. */
  function load(): Record<string, Value> {
    if (loaded) return loaded;
    const isFirst = !wasTried;
    wasTried = true;
    const stored = readEntries(path, isFirst);
    isDamaged = !stored;
    const record: Record<string, Value> = {};
    for (const [key, value] of Object.entries({ ...stored, ...ahead })) {
      if (isValue(value)) define(record, key, value);
      else define(foreign, key, value);
    }
    loaded = record;
    return record;
  }

  function known(): Record<string, Value> {
    try {
      return load();
    } catch (failure) {
      if (durable) throw failure;
      return ahead;
    }
  }

  function write(changes: object): void {
    const record = load();
    const left = Object.entries(foreign).filter(([key]) => !Object.hasOwn(changes, key));
    const stillForeign = Object.fromEntries(left);
    if (isDamaged) putAside(path);
    replaceFileSync(path, JSON.stringify({ ...stillForeign, ...record }), { durable });
    foreign = stillForeign;
    isDamaged = false;
  }

  return {
    get: (key) => (Object.hasOwn(known(), key) ? known()[key] : undefined),
    all: known,
    set(key, value) {
      define(loaded ?? ahead, key, value);
      write({ [key]: value });
    },
    delete(key) {
      const record = load();
      if (!Object.hasOwn(record, key) && !Object.hasOwn(foreign, key)) return;
      delete record[key];
      write({ [key]: undefined });
    },
    update(changes) {
      const before = load();
      const after = { ...before };
      for (const [key, value] of Object.entries(changes)) {
        if (value === undefined) delete after[key];
        else define(after, key, value);
      }
      loaded = after;
      try {
        write(changes);
      } catch (failure) {
        loaded = before;
        throw failure;
      }
    },
  };
}

/** The entries of a file; none of a damaged one, or of one that this user has no right to read. */
function readEntries(path: string, isPatient: boolean): object | undefined {
  const read = () => readFileSync(path, 'utf8');
  try {
    const stored: unknown = JSON.parse(isPatient ? patientlySync(read) : read());
    return typeof stored === 'object' && stored !== null && !Array.isArray(stored) ? stored : undefined;
  } catch (failure) {
    if (isMissingFile(failure)) return {};
    if (NOT_NOW.includes(codeOf(failure))) throw failure;
    return undefined;
  }
}

/** Keeps a damaged file beside its place: one broken byte must not cost every note in it for good. */
function putAside(path: string): void {
  try {
    moveFileSync(path, `${path}.unread`);
  } catch {
    // The write that follows says what is wrong with the place, and the next one tries this again.
  }
}

/** Keys come from outside at times: one named "__proto__" is an entry like any other. */
function define<Value>(record: Record<string, Value>, key: string, value: Value): void {
  Object.defineProperty(record, key, { value, writable: true, enumerable: true, configurable: true });
}

export function isMissingFile(failure: unknown): boolean {
  return codeOf(failure) === 'ENOENT';
}

function codeOf(failure: unknown): unknown {
  return failure instanceof Error && 'code' in failure ? failure.code : undefined;
}
