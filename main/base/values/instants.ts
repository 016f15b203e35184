const ISO_DATE_AND_TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d(?::\d\d(?:\.\d+)?)?(?:Z|[+-]\d\d:\d\d)?$/;

/**
 * The milliseconds of an ISO 8601 date and time. The platform's own parser also takes texts such as "1" or
 * "soon 5", which would put a message somewhere in the year 2001.
 */
export function instantOf(value: unknown): number | undefined {
  if (typeof value !== 'string' || !ISO_DATE_AND_TIME.test(value)) return undefined;
  const instant = Date.parse(value);
  return Number.isNaN(instant) ? undefined : instant;
}

/** The text when it names an instant. */
export function timeText(value: unknown): string | undefined {
  return typeof value === 'string' && instantOf(value) !== undefined ? value : undefined;
}

/** The ISO text of an instant; none for a number beyond the calendar. */
export function isoTime(instant: number): string | undefined {
  const date = new Date(instant);
  return Number.isNaN(date.getTime()) ? undefined : date.toISOString();
}
