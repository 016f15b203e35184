/** Rows of an account's records. They are replaced and never changed in place, as an answer may hold one. */
import { compareTexts } from '../../../main/base/values/text.ts';
import { Refusal } from '../server/router.ts';
import type { Asked } from './call.ts';

interface Row {
  readonly id: string;
}

export function rowWith<Kept extends Row>(rows: readonly Kept[], id: string, code = 'not_found'): Kept {
  const row = rows.find((each) => each.id === id);
  if (!row) throw new Refusal(404, code);
  return row;
}

/** Puts a row in the place of the one with its id, or behind all others. */
export function putRow<Kept extends Row>(rows: Kept[], row: Kept): Kept {
  const at = rows.findIndex(({ id }) => id === row.id);
  rows.splice(at < 0 ? rows.length : at, 1, row);
  return row;
}

export function dropRow(rows: Row[], id: string): boolean {
  const at = rows.findIndex((row) => row.id === id);
  if (at >= 0) rows.splice(at, 1);
  return at >= 0;
}

/** Makes something once: a request that comes again with the same key gets what the first one made. */
export function madeOnce({ account }: Asked, key: string, make: () => string): string {
  const made = account.made[key] ?? make();
  account.made[key] = made;
  return made;
}

/** Where a reader of rows has come to, in the order of their last changes. */
export interface Place {
  time: string;
  id: string;
}

interface Reading<Kept> {
  placeOf: (row: Kept) => Place;
  after: Place;
  limit: number;
}

/** The next rows in the order of their changes, and where to go on when there are more. */
export function rowsAfter<Kept>(rows: readonly Kept[], { placeOf, after, limit }: Reading<Kept>) {
  const following = rows
    .filter((row) => compare(placeOf(row), after) > 0)
    .sort((one, other) => compare(placeOf(one), placeOf(other)));
  const page = following.slice(0, limit);
  const last = page.at(-1);
  return { page, next: last && following.length > limit ? placeOf(last) : undefined };
}

function compare(one: Place, other: Place): number {
  return compareTexts(one.time, other.time) || compareTexts(one.id, other.id);
}

/** Behind every row of a time, whatever its id. */
const LAST_ID = '\uffff';

interface Pull<Kept> {
  placeOf: (row: Kept) => Place;
  since: string;
  cursor: string | undefined;
  limit: number;
}

/**
 * A page of what changed since a reader's mark. All pages of one pull lead to the same next mark: what changes
 * while it goes on belongs to the pull after it.
 */
export function pulledPage<Kept>({ account }: Asked, rows: readonly Kept[], pull: Pull<Kept>) {
  const { placeOf, since, cursor, limit } = pull;
  const [mark = account.changedAt, time = since, id = LAST_ID] = cursor?.split(' ') ?? [];
  const inTime = rows.filter((row) => placeOf(row).time <= mark);
  const { page, next } = rowsAfter(inTime, { placeOf, after: { time, id }, limit });
  return { page, mark, nextCursor: next && `${mark} ${next.time} ${next.id}` };
}
