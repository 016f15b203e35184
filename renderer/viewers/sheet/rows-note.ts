import { SHEET_ROW_LIMIT, type Sheet } from './reading/sheet.ts';

const grouped = (count: number) => count.toLocaleString('en-US');

/** How much of a sheet there is to see, where that isn't all or isn't plain. It is English in every language. */
export function rowsNote({ truncated, total }: Sheet): string | undefined {
  const first = `Showing first ${grouped(SHEET_ROW_LIMIT)}`;
  if (total === undefined) return truncated ? `${first} rows` : undefined;
  if (truncated) return `${first} of ${grouped(total)} rows`;
  return `${grouped(total)} ${total === 1 ? 'row' : 'rows'}`;
}
