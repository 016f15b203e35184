import { isStatus } from '../../account/back-end/quarro-api-error.ts';
import { entryOf, readAll, recordOf } from '../../base/values/stored-values.ts';
import type { LibraryScope } from '../mirror/scope.ts';
import { readFile } from '../mirror/stored-records.ts';
import { changedRows, hiddenRows, writeOptimistically } from '../mirror/writes.ts';
import type { DeletedCount, RenameFileOutcome } from '../records/library-file.ts';
import { purgeFileTexts } from './file-texts.ts';

export async function renameFile(
  scope: LibraryScope,
  fileId: string,
  name: string,
): Promise<RenameFileOutcome> {
  const { files, deps } = scope;
  try {
    await writeOptimistically(scope, files, {
      shown: changedRows(files, [fileId], (file) => ({
        ...file,
        name,
        metadata: { ...recordOf(file.metadata), fileAliasName: name },
      })),
      send: () => deps.api.renameFile(fileId, name),
      settle: (renamed) => files.save(readAll([renamed], readFile)),
    });
    return 'renamed';
  } catch (failure) {
    if (isStatus(failure, 400)) return 'invalid-name';
    if (isStatus(failure, 409)) return 'conflict';
    throw failure;
  }
}

/** Deletes files, which go from the lists at once. Those that the back end keeps show again. */
export function deleteFiles(scope: LibraryScope, fileIds: readonly string[]): Promise<DeletedCount> {
  return writeOptimistically(scope, scope.files, {
    shown: hiddenRows(fileIds),
    send: () => scope.deps.api.deleteFiles(fileIds),
    settle(statuses) {
      // Another device may have deleted it, or an earlier attempt whose answer was lost.
      const gone = fileIds.filter((id) => [204, 404].includes(entryOf(statuses, id) ?? 0));
      scope.files.save([], gone);
      purgeFileTexts(scope, gone);
      return { deleted: gone.length, failed: fileIds.length - gone.length };
    },
  });
}
