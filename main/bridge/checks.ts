/**
 * What every argument of a page is checked with before a service sees it. A check gives the value that the
 * service gets, or fails with "Invalid …." alone: the text is what a page shows, and no argument is repeated
 * in it.
 */

export const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i;
const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

/** No text that a pattern reads is longer, whatever a page sends. */
const LONGEST_MATCHED = 254;

export function fail(name: string): never {
  throw new Error(`Invalid ${name}.`);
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

export function record(value: unknown, name: string): Record<string, unknown> {
  return isRecord(value) ? value : fail(name);
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function uuid(value: unknown): string {
  return matching(value, UUID, 'id');
}

export function emailAddress(value: unknown): string {
  return matching(typeof value === 'string' ? value.trim() : value, EMAIL, 'email address');
}

export function optionalGeneration(value: unknown): number | undefined {
  if (value === undefined) return undefined;
  return typeof value === 'number' && Number.isInteger(value) && value >= 0 ? value : fail('sign-in');
}
