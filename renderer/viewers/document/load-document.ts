import { t } from '../../kit/translator.ts';
import { opening, readFileBytes } from '../frame/viewer.ts';
import { askThread } from '../threads/ask-thread.ts';
import { sanitizeHtml } from './sanitize-html.ts';

const MAX_BYTES = 25 * 1024 * 1024;

export type DocumentContent = { html: string } | 'too-large';

export function loadDocument(url: string, size = 0): Promise<DocumentContent> {
  return opening(size > MAX_BYTES ? Promise.resolve('too-large') : convert(url), t('files.not-previewed'));
}

async function convert(url: string): Promise<DocumentContent> {
  const { bytes, truncated } = await readFileBytes(url, MAX_BYTES);
  if (truncated) return 'too-large';
  const thread = new Worker(new URL('./document.worker.ts', import.meta.url), { type: 'module' });
  const html = await askThread<string | undefined>(thread, bytes, [bytes.buffer]);
  return html === undefined ? 'too-large' : { html: sanitizeHtml(html) };
}
