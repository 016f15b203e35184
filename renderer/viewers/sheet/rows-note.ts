import { t } from '../../kit/translator.ts';
import { SHEET_ROW_LIMIT, type Sheet } from './reading/sheet.ts';

const grouped = (count: number) => count.toLocaleString('en-US');

/** How much of a sheet there is to see, where that isn't all or isn't plain. */
export function rowsNote({ truncated, total }: Sheet): string | undefined {
  const first = grouped(SHEET_ROW_LIMIT);
  if (total === undefined) return truncated ? t('files.first-rows', { count: first }) : undefined;
  if (truncated) return t('files.first-rows-of', { count: first, total: grouped(total) });
  return t('files.made.rows', { count: total, total: grouped(total) });
}
