import { nameByWord } from '../../base/values/text.ts';

/** What kind of thing a file is: for its icon, its thumbnail and its group in lists. */
const KIND_EXTENSIONS = {
  image: 'jpg jpeg png gif webp svg bmp heic heif ico tif tiff avif',
  video: 'mp4 mov m4v avi mkv webm wmv flv 3gp mpg mpeg',
  audio: 'mp3 m4a wav aac flac ogg opus amr aif aiff wma caf mid midi',
  pdf: 'pdf',
  document: 'doc docx docm dot dotx odt rtf pages md markdown',
  spreadsheet: 'xls xlsx xlsm xlsb ods numbers csv tsv',
  presentation: 'ppt pptx pptm pps ppsx odp key keynote',
  code: 'js jsx mjs cjs ts tsx py ipynb rb go rs java kt kts swift c h cc cpp hpp cs php dart lua r scala sh bash zsh sql json jsonl yaml yml toml xml html htm css scss less vue svelte',
} as const;

type ListedKind = keyof typeof KIND_EXTENSIONS;
export type FileKind = ListedKind | 'folder' | 'default';

export const CODE_EXTENSIONS = KIND_EXTENSIONS.code;

/** The first prefix that fits decides. */
const KIND_BY_MIME_PREFIX: readonly (readonly [prefix: string, kind: ListedKind])[] = [
  ['image/', 'image'],
  ['video/', 'video'],
  ['audio/', 'audio'],
  ['application/pdf', 'pdf'],
  ['application/msword', 'document'],
  ['application/vnd.openxmlformats-officedocument.wordprocessingml', 'document'],
  ['application/vnd.oasis.opendocument.text', 'document'],
  ['application/vnd.apple.pages', 'document'],
  ['application/rtf', 'document'],
  ['application/vnd.ms-excel', 'spreadsheet'],
  ['application/vnd.openxmlformats-officedocument.spreadsheetml', 'spreadsheet'],
  ['application/vnd.oasis.opendocument.spreadsheet', 'spreadsheet'],
  ['application/vnd.apple.numbers', 'spreadsheet'],
  ['text/csv', 'spreadsheet'],
  ['text/tab-separated-values', 'spreadsheet'],
  ['application/vnd.ms-powerpoint', 'presentation'],
  ['application/vnd.openxmlformats-officedocument.presentationml', 'presentation'],
  ['application/vnd.oasis.opendocument.presentation', 'presentation'],
  ['application/vnd.apple.keynote', 'presentation'],
  ['application/json', 'code'],
  ['application/javascript', 'code'],
  ['application/typescript', 'code'],
  ['application/xml', 'code'],
  ['application/x-sh', 'code'],
  ['application/sql', 'code'],
  ['text/javascript', 'code'],
  ['text/html', 'code'],
  ['text/css', 'code'],
  ['text/xml', 'code'],
  ['text/x-python', 'code'],
  ['text/x-shellscript', 'code'],
];

/** Containers of video that may hold audio alone. */
const AUDIO_CAPABLE_CONTAINERS = ['mp4', 'm4v', '3gp', 'webm', 'mkv'];

const OFFICE_EXTENSIONS = 'doc docx docm xls xlsx xlsm xlsb ppt pptx pptm pages numbers key'.split(' ');

const kindByExtension = nameByWord(KIND_EXTENSIONS);

export function extensionOf(name: string): string {
  const dot = name.lastIndexOf('.');
  const extension = dot < 0 ? '' : name.slice(dot + 1);
  return extension.includes('/') ? '' : extension.toLowerCase();
}

export function isAudioOnlyContainer(extension: string, mimeType = ''): boolean {
  return AUDIO_CAPABLE_CONTAINERS.includes(extension) && mimeType.toLowerCase().startsWith('audio/');
}

export function fileKind(name: string, mimeType = ''): FileKind {
  const type = mimeType.toLowerCase();
  if (type.startsWith('inode/directory')) return 'folder';
  const extension = extensionOf(name);
  const kind = kindByExtension.get(extension);
  if (kind) return isAudioOnlyContainer(extension, type) ? 'audio' : kind;
  return KIND_BY_MIME_PREFIX.find(([prefix]) => type.startsWith(prefix))?.[1] ?? 'default';
}

/** The name that tells a library file's type: people may have renamed it to one without an extension. */
export function typeName({ name, storedName }: { name: string; storedName?: string }): string {
  return /\.[^./]{1,12}$/.test(name) ? name : storedName || name;
}

export function hasThumbnail(name: string, mimeType?: string): boolean {
  const kind = fileKind(name, mimeType);
  return kind === 'image' || kind === 'pdf' || OFFICE_EXTENSIONS.includes(extensionOf(name));
}
