/** What a page is told that a file is. Only pictures, sound, film, PDF and HTML are ever more than bytes to it. */
import { nameByWord } from '../../base/values/text.ts';
import { extensionOf, isAudioOnlyContainer } from '../../conversation/files/file-kinds.ts';
import { UNKNOWN_TYPE } from '../uploads/mime-types.ts';

export const HTML_TYPE = 'text/html; charset=utf-8';
export const SVG_TYPE = 'image/svg+xml';

/** What pages show and play by themselves. */
export const MEDIA_TYPES = {
  'image/png': 'png',
  'image/jpeg': 'jpg jpeg',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'image/avif': 'avif',
  [SVG_TYPE]: 'svg',
  'image/x-icon': 'ico',
  'audio/mpeg': 'mp3',
  'audio/mp4': 'm4a',
  'audio/wav': 'wav',
  'audio/ogg': 'ogg',
  'video/mp4': 'mp4',
  'video/webm': 'webm',
  'video/quicktime': 'mov',
};

const TYPES = nameByWord({
  ...MEDIA_TYPES,
  'image/bmp': 'bmp',
  'audio/aac': 'aac',
  'audio/flac': 'flac',
  'audio/ogg': 'ogg opus',
  'video/mp4': 'mp4 m4v',
  'application/pdf': 'pdf',
  [HTML_TYPE]: 'html htm',
});

/** A frame takes whatever ends in "+xml" for a document. */
const MEDIA_MIME = /^(?:image\/svg\+xml|(?:image|audio|video)\/[^+]+|application\/pdf)$/;

export function contentTypeFor(name: string, mimeType = ''): string {
  const extension = extensionOf(name);
  // Of a list of types a browser takes the last, which may be HTML.
  const mime = (mimeType.split(/[;,]/, 1)[0] ?? '').trim().toLowerCase();
  if (isAudioOnlyContainer(extension, mime)) return mime;
  return TYPES.get(extension) ?? (MEDIA_MIME.test(mime) ? mime : UNKNOWN_TYPE);
}
