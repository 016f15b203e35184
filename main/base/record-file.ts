/**
 * Small sets of keyed values that must survive a restart: one JSON object in one file, read once and written
 * whole, beside the old file and then over it, so that a reader never meets half of one. Most settings of the
 * application live in such files.
 */
import { existsSync, readFileSync } from 'node:fs';
import { moveFileSync, patientlySync, replaceFileSync } from './replace-file.ts';

export interface RecordFile<Value> {
  get: (key: string) => Value | undefined;
  /** The record itself, for reading only. */
  all: () => Readonly<Record<string, Value>>;
  set: (key: string, value: Value) => void;
  delete: (key: string) => void;
  /** Several changes in one write. A key given no value is removed. */
  update: (changes: Record<string, Value | undefined>) => void;
}

export interface RecordFileOptions {
  /** For bookkeeping that must not be guessed at: written through to the disk, and refused whole when damaged. */
  durable?: boolean;
}

export function createRecordFile<Value>(
  path: string,
  isValue: (value: unknown) => value is Value,
  { durable = false }: RecordFileOptions = {},
): RecordFile<Value> {
  let loaded: Record<string, Value> | undefined;
  let isUnread = false;

  function record(): Record<string, Value> {
    if (loaded) return loaded;
    const read = durable ? readDurable(path, isValue) : readLenient(path, isValue);
    isUnread = !read;
    loaded = read ?? {};
    return loaded;
  }

  function write(next: Record<string, Value>): void {
    if (isUnread) putAside(path);
    replaceFileSync(path, JSON.stringify(next), { durable });
    isUnread = false;
  }

  return {
    get: (key) => (Object.hasOwn(record(), key) ? record()[key] : undefined),
    all: record,
    set(key, value) {
      define(record(), key, value);
      write(record());
    },
    delete(key) {
      if (!Object.hasOwn(record(), key)) return;
      delete record()[key];
      write(record());
    },
    update(changes) {
      const before = record();
      const after = { ...before };
      for (const [key, value] of Object.entries(changes)) {
        if (value === undefined) delete after[key];
        else define(after, key, value);
      }
      loaded = after;
      try {
        write(after);
      } catch (failure) {
        loaded = before;
        throw failure;
      }
    },
  };
}

/** The whole text of a file, or nothing when it can't be read for any reason. */
export function readText(path: string): string | undefined {
  try {
    return patientlySync(() => readFileSync(path, 'utf8'));
  } catch {
    return undefined;
  }
}

function readLenient<Value>(
  path: string,
  isValue: (value: unknown) => value is Value,
): Record<string, Value> | undefined {
  const text = readText(path);
  if (text === undefined) return existsSync(path) ? undefined : {};
  try {
    return entriesThat(isValue, JSON.parse(text));
  } catch {
    return undefined;
  }
}

/** One broken byte, or a scanner that held the file for a moment, must not cost every note in it for good. */
function putAside(path: string): void {
  try {
    moveFileSync(path, `${path}.unread`);
  } catch {
    // The write that follows says what is wrong with the place, and the next one tries this again.
  }
}

function readDurable<Value>(
  path: string,
  isValue: (value: unknown) => value is Value,
): Record<string, Value> {
  let text: string;
  try {
    text = patientlySync(() => readFileSync(path, 'utf8'));
  } catch (failure) {
    if (isMissingFile(failure)) return {};
    throw failure;
  }
  const stored: unknown = JSON.parse(text);
  const kept = entriesThat(isValue, stored);
  if (!kept || Object.keys(kept).length !== Object.keys(Object(stored)).length) {
    throw new Error('Invalid durable record');
  }
  return kept;
}

function entriesThat<Value>(isValue: (value: unknown) => value is Value, stored: unknown) {
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return undefined;
  const kept: Record<string, Value> = {};
  for (const [key, value] of Object.entries(stored)) {
    if (isValue(value)) define(kept, key, value);
  }
  return kept;
}

/** Keys come from outside at times: one named "__proto__" is an entry like any other. */
function define<Value>(record: Record<string, Value>, key: string, value: Value): void {
  Object.defineProperty(record, key, { value, writable: true, enumerable: true, configurable: true });
}

export function isMissingFile(failure: unknown): boolean {
  return failure instanceof Error && 'code' in failure && failure.code === 'ENOENT';
}
