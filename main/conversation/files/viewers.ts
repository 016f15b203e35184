import { nameByWord } from '../../base/values/text.ts';
import { CODE_EXTENSIONS, extensionOf, isAudioOnlyContainer } from './file-kinds.ts';

/** Which built-in viewer opens a file. An extension in two lists belongs to the earlier. */
export const EXTENSION_VIEWERS = {
  markdown: 'md markdown',
  json: 'json',
  sheet: 'xlsx xlsm xlsb xls ods csv tsv',
  docx: 'docx',
  html: 'html htm',
  zip: 'zip',
  pdf: 'pdf',
  image: 'png jpg jpeg gif webp svg bmp ico avif',
  audio: 'mp3 m4a wav aac flac ogg opus',
  video: 'mp4 m4v mov webm',
  text: `${CODE_EXTENSIONS} txt text log ini cfg conf env`,
};

/** "external" leaves the file to the operating system. */
export type Viewer = keyof typeof EXTENSION_VIEWERS | 'external';

/** For files whose name says nothing; the first pattern that fits decides. */
const MIME_VIEWERS: readonly (readonly [pattern: RegExp, viewer: Viewer])[] = [
  [/^application\/pdf$/, 'pdf'],
  [/^image\/(?:png|jpeg|gif|webp|svg\+xml|bmp|avif|x-icon|vnd\.microsoft\.icon)$/, 'image'],
  [/^audio\/(?:mpeg|mp3|mp4|x-m4a|m4a|wav|x-wav|wave|aac|flac|ogg|opus)$/, 'audio'],
  [/^video\/(?:mp4|x-m4v|quicktime|webm)$/, 'video'],
  [/^text\/(?:csv|tab-separated-values)$/, 'sheet'],
  [/^application\/vnd\.openxmlformats-officedocument\.spreadsheetml\.sheet$/, 'sheet'],
  [/^application\/vnd\.(?:ms-excel|oasis\.opendocument\.spreadsheet)$/, 'sheet'],
  [/^application\/vnd\.openxmlformats-officedocument\.wordprocessingml\.document$/, 'docx'],
  [/^application\/(?:zip|x-zip-compressed)$/, 'zip'],
  [/^(?:application|text)\/json$/, 'json'],
  [/^text\/html$/, 'html'],
  [/^text\/(?:markdown|plain)$/, 'markdown'],
  [/^text\//, 'text'],
];

const viewerByExtension = nameByWord(EXTENSION_VIEWERS);

export function viewerFor(name: string, mimeType = ''): Viewer {
  const extension = extensionOf(name);
  const viewer = viewerByExtension.get(extension);
  if (viewer) return viewer === 'video' && isAudioOnlyContainer(extension, mimeType) ? 'audio' : viewer;
  const type = (mimeType.split(';', 1)[0] ?? '').trim().toLowerCase();
  return MIME_VIEWERS.find(([pattern]) => pattern.test(type))?.[1] ?? 'external';
}
