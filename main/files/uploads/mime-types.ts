/** The type under which a file of this computer goes up, by its name alone. */
import { extname } from 'node:path';
import { nameByWord } from '../../base/values/text.ts';

export const UNKNOWN_TYPE = 'application/octet-stream';

const MIME_TYPES = nameByWord({
  'text/markdown': 'md markdown',
  'text/plain': 'txt',
  'text/csv': 'csv',
  'text/tab-separated-values': 'tsv',
  'text/html': 'html',
  'application/json': 'json',
  'application/pdf': 'pdf',
  'application/zip': 'zip',
  'image/png': 'png',
  'image/jpeg': 'jpg jpeg',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'image/svg+xml': 'svg',
  'image/heic': 'heic',
  'audio/mpeg': 'mp3',
  'audio/mp4': 'm4a',
  'audio/wav': 'wav',
  'audio/aac': 'aac',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
  'video/webm': 'webm',
  'application/msword': 'doc',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'application/vnd.ms-excel': 'xls',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'application/vnd.ms-powerpoint': 'ppt',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'pptx',
});

export function mimeTypeFor(name: string): string {
  return MIME_TYPES.get(endingOf(name)) ?? UNKNOWN_TYPE;
}

/** The ending of a name, in lower case and without its dot. ".env" has none: that is its whole name. */
export function endingOf(name: string): string {
  return extname(name).slice(1).toLowerCase();
}
