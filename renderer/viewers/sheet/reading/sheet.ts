export interface Sheet {
  name: string;
  /** Its first row. */
  header: readonly string[];
  /** Those below. A row may end before the last column. */
  rows: readonly (readonly string[])[];
  /** It goes on after the rows that are here. */
  truncated: boolean;
  /** How many rows a text holds below its first. */
  total?: number;
}

export const SHEET_ROW_LIMIT = 5000;

/** The header, the rows, and one more that shows that there are more. */
export const ROWS_READ = SHEET_ROW_LIMIT + 2;

type Texts = readonly string[];

export function toSheet(name: string, [header = [], ...rows]: readonly Texts[], total?: number): Sheet {
  const truncated = rows.length > SHEET_ROW_LIMIT;
  return {
    name,
    header,
    rows: rows.slice(0, SHEET_ROW_LIMIT),
    truncated,
    ...(total !== undefined && { total }),
  };
}
