/**
 * A new file's record is made before its bytes go up. Where those never arrive, since the line is lost or the application
 * ends, the record would stand in all lists for a file that nobody can open, and that its owner takes for safe. So each
 * is noted in the outbox until its bytes are there, and what is left of the others is deleted as soon as that can be.
 */
import { isStatus } from '../../account/back-end/quarro-api-error.ts';
import { entryOf } from '../../base/values/stored-values.ts';
import { openOutbox } from '../mirror/held-writes.ts';
import { syncList } from '../mirror/list-sync.ts';
import { refreshLater } from '../mirror/refreshes.ts';
import { type LibraryScope, orNothing } from '../mirror/scope.ts';
import { isConfirmed } from '../records/mapping/map-file.ts';
import { deleteFiles } from './file-changes.ts';

const ARRIVING = 'arriving-files';

/** `send` brings the file's bytes to the storage. */
export async function whileArriving(
  scope: LibraryScope,
  fileId: string,
  send: () => Promise<void>,
): Promise<void> {
  const { arriving } = scope;
  arriving.add(fileId);
  try {
    await scope.deps.api.counted(sendNoted(scope, fileId, send));
  } catch (failure) {
    refreshLater(scope, 'arriving files', () => deleteLost(scope), failure);
    throw failure;
  } finally {
    arriving.delete(fileId);
  }
}

/** A full disk is no reason to keep the file from going up. */
async function sendNoted(scope: LibraryScope, fileId: string, send: () => Promise<void>): Promise<void> {
  await orNothing(note(scope, fileId));
  await send();
  await orNothing(forget(scope, fileId));
}

/** Also of an earlier run. A file whose bytes are there after all stays. */
export async function deleteLost(scope: LibraryScope): Promise<void> {
  const noted = [...(await openOutbox(scope)).records(ARRIVING).keys()];
  const lost = noted.filter((id) => !scope.arriving.has(id));
  await Promise.all(
    lost.map(async (id) => {
      if (await isWithoutBytes(scope, id)) await deleteFiles(scope, [id]);
      await forget(scope, id);
    }),
  );
}

async function note(scope: LibraryScope, fileId: string): Promise<void> {
  (await openOutbox(scope)).saveRecords(ARRIVING, [{ id: fileId, value: true }]);
}

async function forget(scope: LibraryScope, fileId: string): Promise<void> {
  (await openOutbox(scope)).saveRecords(ARRIVING, [], [fileId]);
}

async function isWithoutBytes(scope: LibraryScope, fileId: string): Promise<boolean> {
  const { api } = scope.deps;
  const address = entryOf(await api.getFileUrls([fileId]), fileId);
  // The record has gone, too.
  if (address === undefined) return false;
  try {
    await api.downloadText(address, 1);
    return false;
  } catch (failure) {
    if (!isStatus(failure, 404)) throw failure;
  }
  // A storage may lose sight of a file for a moment. The back end knows whether its bytes ever came.
  await syncList(scope, 'files');
  const row = scope.files.get(fileId);
  return row !== undefined && !isConfirmed(row);
}
