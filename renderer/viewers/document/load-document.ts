import { t } from '../../kit/translator.ts';
import { opening, readFileBytes } from '../frame/viewer.ts';
import { askWorker } from '../workers/ask-worker.ts';
import type { ConvertedDocument } from './document.worker.ts';
import { sanitizeHtml } from './sanitize-html.ts';

const MAX_BYTES = 25 * 1024 * 1024;

export interface ReadDocument {
  /** Safe to draw. A picture's address is `picture:` and its place among the pictures. */
  html: string;
  pictures: readonly Blob[];
}

export type DocumentContent = ReadDocument | 'too-large';

export function loadDocument(url: string, size = 0): Promise<DocumentContent> {
  return opening(size > MAX_BYTES ? Promise.resolve('too-large') : convert(url), t('files.not-previewed'));
}

async function convert(url: string): Promise<DocumentContent> {
  const { bytes, truncated } = await readFileBytes(url, MAX_BYTES);
  if (truncated) return 'too-large';
  const worker = new Worker(new URL('./document.worker.ts', import.meta.url), { type: 'module' });
  const converted = await askWorker<ConvertedDocument | undefined>(worker, bytes, [bytes.buffer]);
  if (!converted) return 'too-large';
  return { html: sanitizeHtml(converted.markup), pictures: converted.pictures };
}
