import { t } from '../../catalogs/app-language.ts';

/**
 * A list is read whenever a page opens it and at every change, and then all rows but a few say the same as before.
 * These stay the very same records, so that nobody needs to look through them again. A row without a title is called
 * so in the language that is spoken.
 */
export function listingRows<Stored extends object, Others extends unknown[], Listed>(
  list: (row: Stored, ...others: Others) => Listed,
): (row: Stored, ...others: Others) => Listed {
  const known = new WeakMap<Stored, { others: Others; speaks: typeof t; listed: Listed }>();
  return (row, ...others) => {
    const last = known.get(row);
    if (last?.speaks === t && others.every((other, place) => other === last.others[place]))
      return last.listed;
    const listed = list(row, ...others);
    known.set(row, { others, speaks: t, listed });
    return listed;
  };
}
