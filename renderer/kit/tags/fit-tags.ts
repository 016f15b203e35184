/** Between two chips, in pixels. */
export const GAP = 6;

/** Widths in pixels. */
export interface TagRoom {
  room: number;
  scope: number;
  tags: readonly number[];
  /** The chip that says how many more there are. */
  more: number;
  /** The place of the tag in force, which always shows; -1 without one. */
  picked: number;
}

/** The places of the tags that fit into one line. The tag in force takes the place of others where it must. */
export function fitTags({ room, scope, tags, more, picked }: TagRoom): number[] {
  const ends = [scope];
  for (const width of tags) ends.push((ends.at(-1) ?? 0) + GAP + width);

  const fits = (first: number, extra = 0) => {
    const isAll = first + (extra > 0 ? 1 : 0) === tags.length;
    return (ends[first] ?? 0) + extra + (isAll ? 0 : GAP + more) <= room;
  };

  let count = tags.length;
  while (count > 0 && !fits(count)) count--;
  if (picked < count) return places(count);

  const extra = GAP + (tags[picked] ?? 0);
  while (count > 0 && !fits(count - 1, extra)) count--;
  return [...places(Math.max(0, count - 1)), picked];
}

function places(count: number): number[] {
  return Array.from({ length: count }, (_, place) => place);
}
