/** A stored file row as pages see it, and the classes of files that lists, notes and search tell apart. */

import { t } from '../../../../catalogs/app-language.ts';
import type { FileRecord } from '../../../account/back-end/files.ts';
import { filledText, numberOf, present, recordOf, textOf } from '../../../base/values/stored-values.ts';
import type { LibraryFile } from '../library-file.ts';

export const SESSION_ATTACHMENT_SOURCE = 'attachment';
const DIRECTORY_MIME_TYPE = 'inode/directory';

/** Each letter in one piece, as people type it: a Mac's names of files have "é" as two. */
export function shownName(row: FileRecord): string | undefined {
  return (filledText(recordOf(row.metadata).fileAliasName) ?? filledText(row.name))?.normalize();
}

export function mapFile(row: FileRecord, tags?: string[], sessionTitle?: string): LibraryFile {
  return present<LibraryFile>({
    id: row.id,
    name: shownName(row) ?? t('ui.untitled'),
    storedName: filledText(row.name),
    mimeType: filledText(row.mimeType),
    size: numberOf(row.size),
    sessionId: filledText(row.sessionId),
    updatedAt: filledText(row.updateTime),
    tags,
    sessionTitle,
  });
}

export function isSessionAttachment(row: FileRecord): boolean {
  return recordOf(row.metadata).source === SESSION_ATTACHMENT_SOURCE;
}

/** Whether its bytes have arrived in storage. */
export function isConfirmed({ metadata }: FileRecord): boolean {
  return textOf(recordOf(metadata).r2ETag) !== undefined;
}

export function isUnconfirmedAttachment(row: FileRecord): boolean {
  return isSessionAttachment(row) && !isConfirmed(row);
}

export function isTextFile({ mimeType }: FileRecord): boolean {
  return typeof mimeType === 'string' && (mimeType.startsWith('text/') || mimeType === 'application/json');
}

export function isNoteFile(row: FileRecord): boolean {
  return isTextFile(row) && !isSessionAttachment(row);
}

function isVisibleFile(row: FileRecord): boolean {
  return (
    row.mimeType !== DIRECTORY_MIME_TYPE && !recordOf(row.metadata).appOnly && !isUnconfirmedAttachment(row)
  );
}

export function visibleFiles(rows: Iterable<FileRecord>): FileRecord[] {
  return [...rows].filter(isVisibleFile);
}
