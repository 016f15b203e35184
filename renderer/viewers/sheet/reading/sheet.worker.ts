import { TooLarge } from '../../archive/unpacked-files.ts';
import { textOf } from '../../frame/text-of.ts';
import { answerPage } from '../../workers/answer-page.ts';
import { type TextFormat, textSheet } from './delimited-text.ts';
import { contentKind } from './file-start.ts';
import type { Sheet } from './sheet.ts';

export interface SheetQuestion {
  bytes: Uint8Array<ArrayBuffer>;
  /** What kind of plain text it is, if it is any. */
  format?: TextFormat;
}

export type SheetContent = readonly Sheet[] | 'too-large';

answerPage(async ({ bytes, format }: SheetQuestion): Promise<SheetContent> => {
  try {
    const kind = format ? 'text' : contentKind(bytes);
    if (!kind) throw new Error('No sheet begins like this.');
    if (kind === 'text') return [textSheet(textOf(bytes), format ?? 'csv')];
    const { workbookSheets } = await import('./workbook.ts');
    return await workbookSheets(bytes);
  } catch (error) {
    if (error instanceof TooLarge) return 'too-large';
    throw error;
  }
});
