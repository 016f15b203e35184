/**
 * A window follows all to-dos, and most changes concern one among thousands. Taking all of them in again would hold
 * the page for many frames. So the page says which edition of the list it has, and only what differs from it crosses.
 */
interface Row {
  id: string;
}

export interface RowChanges<Changed> {
  edition: number;
  changed: [place: number, row: Changed][];
  /** The ids of all rows, unless the same ones stand in the same order. */
  order?: string[];
}

export interface Edition<Kept> {
  edition: number;
  rows: Kept[];
}

/**
 * The core's side, for any number of windows: it notes in which edition each row last changed. Of a row it keeps only
 * a `fingerprint`, since it outlives the sign-in.
 */
export function tellingChanges<Told extends Row>(fingerprint: (text: string) => string) {
  let edition = 0;
  let seen = new Map<string | undefined, { print: string; since: number }>();
  /** The very same record says the same, and most of thousands are. */
  const prints = new WeakMap<object, string>();

  function printOf(value: object): string {
    const print = prints.get(value) ?? fingerprint(JSON.stringify(value));
    prints.set(value, print);
    return print;
  }

  return (rows: Told[], had = 0): RowChanges<Told> => {
    const before = seen;
    seen = new Map();
    edition++;
    function isNews(id: string | undefined, value: object): boolean {
      const print = printOf(value);
      const last = before.get(id);
      const entry = last?.print === print ? last : { print, since: edition };
      seen.set(id, entry);
      return entry.since > had;
    }
    const order = rows.map(({ id }) => id);
    const changed = [...rows.entries()].filter(([, row]) => isNews(row.id, row));
    return isNews(undefined, order) ? { edition, changed, order } : { edition, changed };
  };
}

/** The page's side. Rows that didn't change stay the very same ones. */
export function withChanges<Kept extends Row>(
  known: readonly Kept[],
  { edition, changed, order }: RowChanges<Kept>,
): Edition<Kept> {
  if (order) {
    const byId = new Map([...known, ...changed.map(([, row]) => row)].map((row) => [row.id, row]));
    return { edition, rows: order.flatMap((id) => byId.get(id) ?? []) };
  }
  const rows = [...known];
  for (const [place, row] of changed) rows[place] = row;
  return { edition, rows };
}
