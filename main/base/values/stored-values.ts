/**
 * How the conversation readers look at outside values. A value of the wrong kind reads as absent and never
 * as an error: one damaged field must not cost a person the rest of a conversation.
 */
export interface StoredRecord {
  readonly [field: string]: unknown;
}

const EMPTY: StoredRecord = {};

export function isRecord(value: unknown): value is StoredRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function recordOf(value: unknown): StoredRecord {
  return isRecord(value) ? value : EMPTY;
}

/** The record that a JSON text holds; an empty one for anything else. */
export function parsedRecord(json: unknown): StoredRecord {
  if (typeof json !== 'string') return EMPTY;
  try {
    return recordOf(JSON.parse(json));
  } catch {
    return EMPTY;
  }
}

export function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}

/** Any text, the empty one included. */
export function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : undefined;
}

export function filledText(value: unknown): string | undefined {
  return typeof value === 'string' && value !== '' ? value : undefined;
}

/** A text that says something, as stored: its own blanks stay. */
export function spokenText(value: unknown): string | undefined {
  return typeof value === 'string' && value.trim() !== '' ? value : undefined;
}

/** The words of a text without the blanks around them; none when nothing is left. */
export function trimmedText(value: unknown): string | undefined {
  return (typeof value === 'string' && value.trim()) || undefined;
}

export function isFiniteNumber(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value);
}

export function numberOf(value: unknown): number | undefined {
  return isFiniteNumber(value) ? value : undefined;
}

/** A whole number from a least value on, small enough to be exact. */
export function wholeNumber(value: unknown, least: number): number | undefined {
  return typeof value === 'number' && Number.isSafeInteger(value) && value >= least ? value : undefined;
}

export function integerOf(value: unknown): number | undefined {
  return wholeNumber(value, Number.MIN_SAFE_INTEGER);
}

export function booleanOf(value: unknown): boolean | undefined {
  return typeof value === 'boolean' ? value : undefined;
}

/** A flag is set only by exactly `true`, and is left out otherwise. */
export function flagOf(value: unknown): true | undefined {
  return value === true ? true : undefined;
}

export function oneOf<Word extends string>(vocabulary: readonly Word[], value: unknown): Word | undefined {
  return isOneOf(vocabulary, value) ? value : undefined;
}

function isOneOf<Word extends string>(vocabulary: readonly Word[], value: unknown): value is Word {
  const words: readonly unknown[] = vocabulary;
  return words.includes(value);
}

export function isTexts(value: unknown): value is string[] {
  return Array.isArray(value) && value.every((entry) => typeof entry === 'string');
}

export function textsOf(value: unknown): string[] {
  return isTexts(value) ? value : listOf(value).filter((entry) => typeof entry === 'string');
}

/** What each entry of a stored list reads as, without those that don't read. */
export function readAll<Read>(value: unknown, read: (entry: unknown) => Read | undefined): Read[] {
  const found: Read[] = [];
  for (const entry of listOf(value)) {
    const result = read(entry);
    if (result !== undefined) found.push(result);
  }
  return found;
}

export function unlessEmpty<Entry>(list: Entry[]): Entry[] | undefined {
  return list.length > 0 ? list : undefined;
}

/**
 * The entries of a map whose keys come from outside. Such a map is built and read by own names only, since
 * an id may be spelled "__proto__" or "toString".
 */
export function mapOf<Read>(
  value: unknown,
  read: (entry: unknown) => Read | undefined,
): { [key: string]: Read } | undefined {
  const found: [string, Read][] = [];
  for (const [key, entry] of Object.entries(recordOf(value))) {
    const result = read(entry);
    if (result !== undefined) found.push([key, result]);
  }
  return found.length > 0 ? Object.fromEntries(found) : undefined;
}

export function entryOf<Entry>(map: { readonly [key: string]: Entry }, key: string): Entry | undefined {
  return Object.hasOwn(map, key) ? map[key] : undefined;
}

/**
 * The record without the fields that have no value, so that what pages get carries no empty places. A record
 * kept whole may hold a field "__proto__", which can't be set like others and means nothing to anyone.
 *
 * In a record that is made for every event, spread others after its own fields: the engine takes twenty times
 * as long for fields that follow a spread at the start.
 */
export function present<Fields extends object>(fields: Fields): Fields;
export function present(fields: StoredRecord): object {
  for (const name in fields) {
    if (!isPresent(fields, name)) return withoutGaps(fields);
  }
  return fields;
}

function withoutGaps(fields: StoredRecord): object {
  const kept: { [field: string]: unknown } = {};
  for (const name in fields) {
    if (isPresent(fields, name)) kept[name] = fields[name];
  }
  return kept;
}

function isPresent(fields: StoredRecord, name: string): boolean {
  return fields[name] !== undefined && name !== '__proto__';
}
