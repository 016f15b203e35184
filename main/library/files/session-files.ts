/** The files of a session: its notes, and what the user attached. */

import { t } from '../../../catalogs/app-language.ts';
import type { FileRecord } from '../../account/back-end/files.ts';
import { filledText, numberOf, present, recordOf, textOf } from '../../base/values/stored-values.ts';
import { compareTexts } from '../../base/values/text.ts';
import type { SessionRecord } from '../../conversation/events/session-record.ts';
import type { FileReference } from '../../conversation/message/handed-context.ts';
import type { LibraryScope } from '../mirror/scope.ts';
import {
  isNoteFile,
  isSessionAttachment,
  isUnconfirmedAttachment,
  shownName,
} from '../records/mapping/map-file.ts';
import { withYourNotes } from '../records/mapping/your-notes.ts';
import type { SessionAttachments, SessionNote } from '../records/session-detail.ts';

export const TEXT_LIMIT_BYTES = 256 * 1024;

function filesOf({ files }: LibraryScope, sessionId: string): FileRecord[] {
  const found: FileRecord[] = [];
  for (const file of files.items().values()) if (file.sessionId === sessionId) found.push(file);
  return found;
}

export function noteFilesOf(scope: LibraryScope, sessionId: string): FileRecord[] {
  return filesOf(scope, sessionId).filter(isNoteFile);
}

export function summaryFileOf(session: SessionRecord | undefined): string | undefined {
  return filledText(recordOf(session?.state?.summaryArtifact).fileId);
}

/** The kept text of a file, with the user's notes in it while they are being saved. */
export function shownText(scope: LibraryScope, file: FileRecord) {
  const kept = scope.fileTexts.get(file.id);
  if (!kept) return { truncated: false };
  const sessionId = textOf(file.sessionId) ?? '';
  const saving = scope.notesSaves.get(sessionId);
  const isEdited = saving && summaryFileOf(scope.sessions.get(sessionId)) === file.id;
  const edited = isEdited ? withYourNotes(kept.text, saving.text) : undefined;
  return {
    text: edited ?? kept.text,
    versionId: edited ? undefined : kept.versionId,
    truncated: (numberOf(file.size) ?? 0) > TEXT_LIMIT_BYTES,
  };
}

export function notesOf(scope: LibraryScope, session: SessionRecord): SessionNote[] {
  const summaryId = summaryFileOf(session);
  return noteFilesOf(scope, session.id).map((file) => {
    const { text, versionId, truncated } = shownText(scope, file);
    return present<SessionNote>({
      id: file.id,
      name: shownName(file) ?? t('files.kind.note'),
      isSummary: summaryId ? file.id === summaryId : textOf(file.name)?.toLowerCase() === 'summary.md',
      mimeType: textOf(file.mimeType),
      text,
      resultVersion: versionId,
      truncated,
    });
  });
}

export function attachmentsOf(scope: LibraryScope, sessionId: string, owner: string): SessionAttachments {
  const isAttached = (file: FileRecord) =>
    file.sessionId === sessionId &&
    file.ownerUserId === owner &&
    isSessionAttachment(file) &&
    !isUnconfirmedAttachment(file);
  return {
    files: filesOf(scope, sessionId)
      .filter(isAttached)
      .sort((one, other) => compareTexts(textOf(one.createTime) ?? '', textOf(other.createTime) ?? ''))
      .map(referenceTo),
    deleting: [...scope.files.held.values()].filter(
      ({ value, truth }) => !value && truth && isAttached(truth),
    ).length,
  };
}

function referenceTo(file: FileRecord): FileReference {
  return {
    id: file.id,
    name: shownName(file) ?? '',
    mime: textOf(file.mimeType) ?? '',
    bytes: numberOf(file.size) ?? 0,
  };
}
