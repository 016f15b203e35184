/**
 * What every argument of a page is checked with before a service sees it. A check gives the value that the
 * service gets, or fails with "Invalid …." alone: the text is what a page shows, and no argument is repeated
 * in it. The first failing check decides the text, so the order of checks is part of what a page sees.
 */
import { EMAIL, UUID_IN_ANY_CASE } from '../../base/values/ids.ts';
import { isFiniteNumber, isRecord, type StoredRecord } from '../../base/values/stored-values.ts';
import type { Anchor } from '../../shell/windows/window-records.ts';
import { MAX_BATCH, MAX_COORDINATE } from '../limits.ts';

export type Check<Value> = (value: unknown) => Value;

const CONNECTOR_SLUG = /^[a-z0-9][a-z0-9_-]{0,79}$/;
const INSTANT = /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}\.\d{3}Z$/;
const DAY = /^\d{4}-\d{2}-\d{2}$/;
const CLOCK = /^(?:[01]\d|2[0-3]):[0-5]\d$/;

/** No text that a pattern reads is longer, whatever a page sends. */
const LONGEST_MATCHED = 254;

export function fail(name: string): never {
  throw new Error(`Invalid ${name}.`);
}

/** Outside white space goes before anything is measured. */
export function trimmed(value: unknown): unknown {
  return typeof value === 'string' ? value.trim() : value;
}

export function boundedString(value: unknown, max: number, name: string): string {
  return typeof value === 'string' && value.length >= 1 && value.length <= max ? value : fail(name);
}

export function shortText(value: unknown, max: number, name: string): string {
  return typeof value === 'string' && value.length <= max ? value : fail(name);
}

export function flag(value: unknown, name: string): boolean {
  return typeof value === 'boolean' ? value : fail(name);
}

export function oneOf<Allowed extends string>(
  value: unknown,
  allowed: readonly Allowed[],
  name: string,
): Allowed {
  return allowed.find((each) => each === value) ?? fail(name);
}

export function matching(value: unknown, pattern: RegExp, name: string): string {
  return typeof value === 'string' && value.length <= LONGEST_MATCHED && pattern.test(value)
    ? value
    : fail(name);
}

export function record(value: unknown, name: string): StoredRecord {
  return isRecord(value) ? value : fail(name);
}

export function wholeNumber(value: unknown, least: number, name: string, most = Infinity): number {
  const isWhole = typeof value === 'number' && Number.isInteger(value);
  return isWhole && value >= least && value <= most ? value : fail(name);
}

export function finiteNumber(value: unknown, name: string): number {
  return isFiniteNumber(value) ? value : fail(name);
}

/** Holes of a list count as entries without a value. */
export function list<Entry>(
  value: unknown,
  { least = 0, most }: { least?: number; most: number },
  name: string,
  check: Check<Entry>,
): Entry[] {
  if (!Array.isArray(value) || value.length < least || value.length > most) return fail(name);
  return Array.from(value, check);
}

/** What a page left out isn't looked at. */
export function optional<Value>(value: unknown, check: Check<Value>): Value | undefined {
  return value === undefined ? undefined : check(value);
}

export function orNull<Value>(check: Check<Value>): Check<Value | null> {
  return (value) => (value === null ? null : check(value));
}

/** A record from names that the page chose, kept as plain data whatever they are. */
export function entriesOf<Value>(
  value: unknown,
  most: number,
  name: string,
  check: (entry: unknown, key: string) => readonly [key: string, value: Value],
): { [key: string]: Value } {
  const entries = Object.entries(record(value, name));
  if (entries.length > most) return fail(name);
  return Object.fromEntries(entries.map(([key, entry]) => check(entry, key)));
}

type FieldChecks<Fields> = { readonly [Field in keyof Fields]-?: Check<Fields[Field]> };

/** Every field of a record, checked in the order in which the page wrote them. An unknown one is refused. */
export function fieldsOf<Fields extends object>(
  value: StoredRecord,
  checks: FieldChecks<Fields>,
  name: string,
): Partial<Fields> {
  const fields: Partial<Fields> = {};
  for (const [field, given] of Object.entries(value)) {
    if (!isFieldOf(checks, field)) return fail(name);
    fields[field] = checks[field](given);
  }
  return fields;
}

/** A change of at least one field. One without a value changes nothing. */
export function changeOf<Change extends object>(
  value: unknown,
  checks: FieldChecks<Change>,
  name: string,
): Partial<Change> {
  const given = Object.entries(record(value, name)).filter(
    ([field, entry]) => entry !== undefined || !isFieldOf(checks, field),
  );
  return given.length > 0 ? fieldsOf(Object.fromEntries(given), checks, name) : fail(name);
}

function isFieldOf<Change>(checks: FieldChecks<Change>, field: string): field is keyof Change & string {
  return Object.hasOwn(checks, field);
}

export function uuid(value: unknown): string {
  return matching(value, UUID_IN_ANY_CASE, 'id');
}

export function uuids(value: unknown, most = MAX_BATCH): string[] {
  return list(value, { least: 1, most }, 'ids', uuid);
}

/** The name of an app among those that can be connected. */
export function connectorSlug(value: unknown): string {
  return matching(value, CONNECTOR_SLUG, 'app');
}

export function emailAddress(value: unknown): string {
  return matching(trimmed(value), EMAIL, 'email address');
}

export function optionalGeneration(value: unknown): number | undefined {
  return optional(value, (generation) => wholeNumber(generation, 0, 'sign-in'));
}

/** "2026-03-01T09:30:00.000Z". */
export function instant(value: unknown, name: string): string {
  return matching(value, INSTANT, name);
}

/** "2026-03-01"; whether the calendar has it is not looked at. */
export function day(value: unknown, name: string): string {
  return matching(value, DAY, name);
}

/** "09:30". */
export function clock(value: unknown, name: string): string {
  return matching(value, CLOCK, name);
}

/** The link as the parser writes it. */
export function httpsUrl(value: unknown): string {
  if (typeof value !== 'string') return fail('link');
  const url = URL.parse(value);
  if (!url) throw new Error('Invalid URL');
  if (url.protocol !== 'https:') throw new Error('Only https links open outside Noriva.');
  return url.href;
}

/** Where a menu or a panel opens. Never fails: without a point that makes sense, it opens where it does by itself. */
export function normalizeAnchor(value: unknown): Anchor | undefined {
  if (!isRecord(value) || !isCoordinate(value.x) || !isCoordinate(value.y)) return undefined;
  return { x: Math.round(value.x), y: Math.round(value.y) };
}

function isCoordinate(value: unknown): value is number {
  return isFiniteNumber(value) && value >= 0 && value <= MAX_COORDINATE;
}
