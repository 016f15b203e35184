/** What kind of thing a library file is, by its word and its picture. */
import { type FileKind, fileKind, typeName } from '../../../main/conversation/files/file-kinds.ts';
import type { LibraryFile } from '../../../main/library/records/library-file.ts';
import type { PictureName } from '../icons/icons.ts';
import { t } from '../translator.ts';

export const KIND_LABEL: Readonly<Record<FileKind, string>> = {
  folder: t('files.kind.folder'),
  image: t('files.kind.image'),
  video: t('files.kind.video'),
  audio: t('files.kind.audio'),
  pdf: t('files.kind.pdf'),
  document: t('files.kind.document'),
  spreadsheet: t('files.kind.spreadsheet'),
  presentation: t('files.kind.presentation'),
  code: t('files.kind.code'),
  default: t('files.kind.default'),
};

export const KIND_ICON = {
  folder: 'fileFolder',
  image: 'fileImage',
  video: 'fileVideo',
  audio: 'fileAudio',
  pdf: 'filePdf',
  document: 'fileDocument',
  spreadsheet: 'fileSpreadsheet',
  presentation: 'filePresentation',
  code: 'fileCode',
  default: 'fileDefault',
} as const satisfies Record<FileKind, PictureName>;

const NOTE_TYPES = ['text/markdown', 'text/plain'];

type NamedFile = Pick<LibraryFile, 'name' | 'storedName' | 'mimeType'>;

export function fileKindOf(file: NamedFile): FileKind {
  return fileKind(typeName(file), file.mimeType);
}

export function isNote(mimeType = ''): boolean {
  return NOTE_TYPES.includes(mimeType);
}

export function kindLabel(file: NamedFile): string {
  return isNote(file.mimeType) ? t('files.kind.note') : KIND_LABEL[fileKindOf(file)];
}

/** A name as it is edited: its ending stays, and the user sees it only when the shown name has it. */
export function nameParts({ name, storedName = '' }: Pick<LibraryFile, 'name' | 'storedName'>): {
  base: string;
  extension: string;
} {
  const extension = endingOf(storedName) || endingOf(name);
  const shown = extension !== '' && name.toLowerCase().endsWith(extension.toLowerCase());
  return { base: shown ? name.slice(0, -extension.length) : name, extension };
}

function endingOf(name: string): string {
  return /\.[^./]{1,12}$/.exec(name)?.[0] ?? '';
}
