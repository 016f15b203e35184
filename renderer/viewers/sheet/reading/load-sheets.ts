import { typeName } from '../../../../main/conversation/files/file-kinds.ts';
import { t } from '../../../kit/translator.ts';
import { opening, readFileBytes, type ViewedFile } from '../../frame/viewer.ts';
import { askWorker } from '../../workers/ask-worker.ts';
import { textFormat } from './delimited-text.ts';
import type { SheetContent, SheetQuestion } from './sheet.worker.ts';

const SHEET_MAX_BYTES = 50 * 1024 * 1024;

export async function loadSheets(url: string, file: ViewedFile): Promise<SheetContent> {
  if ((file.size ?? 0) > SHEET_MAX_BYTES) return 'too-large';
  return opening(readSheets(url, file), t('files.sheet-not-opened'));
}

async function readSheets(url: string, file: ViewedFile): Promise<SheetContent> {
  const { bytes, truncated } = await readFileBytes(url, SHEET_MAX_BYTES);
  if (truncated) return 'too-large';
  const worker = new Worker(new URL('./sheet.worker.ts', import.meta.url), { type: 'module' });
  const question: SheetQuestion = { bytes, format: textFormat(typeName(file), file.mimeType) };
  return askWorker<SheetContent>(worker, question, [bytes.buffer]);
}
