import { t } from '../../../catalogs/app-language.ts';
import type { FileRecord } from '../../account/back-end/files.ts';
import { present } from '../../base/values/stored-values.ts';
import { LibraryError } from '../library-error.ts';
import { listingRows } from '../listed-rows.ts';
import { pullIfMissing, serve, serveAtOnce } from '../mirror/list-sync.ts';
import { newestFirst } from '../mirror/newest-first.ts';
import { readThrough } from '../mirror/refreshes.ts';
import { announce, type LibraryScope, mapInSlices, ownerId } from '../mirror/scope.ts';
import type { LibraryFile, LibraryFileContent } from '../records/library-file.ts';
import { isSessionAttachment, isTextFile, mapFile, visibleFiles } from '../records/mapping/map-file.ts';
import { titleOf } from '../sessions/session-rows.ts';
import { tagsOf } from '../tags/item-tags.ts';
import { refreshFileTexts } from './file-texts.ts';
import { shownText } from './session-files.ts';

const listedFile = listingRows(mapFile);

export async function listFiles(scope: LibraryScope): Promise<LibraryFile[]> {
  await serve(scope, 'files');
  await serveAtOnce(scope, 'tags');
  const inOrder = newestFirst(await ownedVisibleFiles(scope), ({ updateTime }) => updateTime);
  return mapInSlices(scope, inOrder, (file) => {
    const sessionTitle = isSessionAttachment(file) ? titleOf(scope, file.sessionId) : undefined;
    return listedFile(file, tagsOf(scope, 'file', file.id), sessionTitle);
  });
}

export async function ownedVisibleFiles(scope: LibraryScope): Promise<FileRecord[]> {
  const owner = await ownerId(scope);
  return visibleFiles(scope.files.items().values()).filter(({ ownerUserId }) => ownerUserId === owner);
}

export async function getFileInfo(scope: LibraryScope, fileId: string): Promise<LibraryFile> {
  return mapFile(await findFile(scope, fileId));
}

export async function getFile(scope: LibraryScope, fileId: string): Promise<LibraryFileContent> {
  const row = await findFile(scope, fileId);
  const file = mapFile(row);
  if (!isTextFile(row)) return { file, truncated: false, omittedReason: 'unsupported_mime_type' };
  await scope.fileTexts.load();

  async function refreshText(): Promise<void> {
    if (await refreshFileTexts(scope, [row])) announce(scope, { kind: 'files' });
  }

  const isHeld = scope.fileTexts.get(fileId) !== undefined;
  const { text, truncated } = await readThrough(scope, `text ${fileId}`, isHeld, refreshText, () =>
    shownText(scope, row),
  );
  return present<LibraryFileContent>({
    file,
    text,
    truncated,
    omittedReason: text === undefined ? 'content_unavailable' : undefined,
  });
}

async function findFile(scope: LibraryScope, fileId: string): Promise<FileRecord> {
  await pullIfMissing(scope, 'files', fileId);
  const file = scope.files.get(fileId);
  if (!file) throw new LibraryError(t('errors.file-gone'));
  return file;
}
