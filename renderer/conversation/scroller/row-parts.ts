/** Rows are drawn in parts, so that the browser can pass over those that are out of sight. */
const PART_ROWS = 20;

export interface RowPart<Row> {
  id: string;
  rows: Row[];
}

/**
 * A row stays in the part that it was first put in, or it would be drawn anew. Rows that are read in above never join
 * a part that is there: the view may be holding on to its upper edge.
 */
export function inParts<Row extends { key: string }>(
  rows: readonly Row[],
  before: readonly RowPart<Row>[],
): RowPart<Row>[] {
  const partOf = new Map(before.flatMap(({ id, rows }) => rows.map(({ key }) => [key, id] as const)));
  const endOf = new Map(rows.map(({ key }, index) => [partOf.get(key), index]));
  const parts = new Map<string, RowPart<Row>>();
  let last: RowPart<Row> | undefined;
  // However full a part is, it takes the rows that come between its own, as those of a fold that was opened.
  const takes = ({ id, rows }: RowPart<Row>, index: number) =>
    rows.length < PART_ROWS || index < (endOf.get(id) ?? 0);
  for (const [index, row] of rows.entries()) {
    const id = partOf.get(row.key) ?? (last && takes(last, index) ? last.id : row.key);
    if (!last || !parts.has(id)) {
      last = { id, rows: [] };
      parts.set(id, last);
    }
    last.rows.push(row);
  }
  return [...parts.values()];
}
