import { filledText, recordOf } from '../../base/values/stored-values.ts';
import type { Highlight } from './whats-new.ts';

/** One highlight of a release; none without a title or words. The address of its picture is the reader's to find. */
export function readHighlight(
  value: unknown,
  pictureAt: (image: unknown) => string | null,
): Highlight | undefined {
  const highlight = recordOf(value);
  const title = filledText(highlight.title);
  const body = filledText(highlight.body);
  if (!title || !body) return undefined;
  const image = pictureAt(highlight.image);
  return { title, body, image, alt: (image && filledText(highlight.alt)) || null };
}

/** Whether a text names a day or a moment that exists. */
export function isDate(value: unknown): value is string {
  return typeof value === 'string' && !Number.isNaN(Date.parse(value));
}

/** The entries from the newest on. Those of the same date keep their order. */
export function newestFirst<Item extends { date: string }>(items: readonly Item[]): Item[] {
  return items.toSorted((one, other) => Date.parse(other.date) - Date.parse(one.date));
}
