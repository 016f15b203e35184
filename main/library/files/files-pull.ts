import type { FileRecord } from '../../account/back-end/files.ts';
import { SYNC_FROM_START } from '../../account/back-end/sessions.ts';
import { answeredMark, answeredRows, type Pulled } from '../mirror/refresh.ts';
import { assertCurrent, type LibraryScope, letOthersWork, saveMark } from '../mirror/scope.ts';
import { readFile } from '../mirror/stored-records.ts';
import { isSessionAttachment } from '../records/mapping/map-file.ts';
import { purgeFileTexts } from './file-texts.ts';

/** Attachments that were mirrored before the back end named their sessions are fetched again, once. */
const LINKS_MARK = 'files:attachment-links';

export async function pullFiles(scope: LibraryScope, since: string): Promise<Pulled<FileRecord>> {
  const { files, marks, deps } = scope;
  const lacksLink = (file: FileRecord) => isSessionAttachment(file) && !file.sessionId;
  const isResync = !marks.has(LINKS_MARK) && [...files.items().values()].some(lacksLink);
  const answer = await deps.api.syncFiles(isResync ? SYNC_FROM_START : since);
  // Taken for an empty list, it would remove every file.
  if (!Array.isArray(answer.allFileIds)) throw new Error('Invalid list of files.');
  await letOthersWork(scope);
  const existing = new Set(answer.allFileIds);
  const removed = [...files.items().keys()].filter((id) => !existing.has(id));
  return {
    changed: answeredRows(answer.files, readFile),
    removed,
    since: answeredMark(answer.syncHighWaterMark),
    afterwards() {
      assertCurrent(scope);
      if (removed.length > 0) purgeFileTexts(scope, removed);
      if (isResync) saveMark(scope, LINKS_MARK, files.since());
    },
  };
}
