/** What can be done with many files at once, in as many requests as it takes. */
import { inBatches } from '../../../main/base/values/batches.ts';
import { MAX_BATCH, MAX_DELETE, MAX_TAG_ITEMS } from '../../../main/bridge/limits.ts';
import type { BridgeObject } from '../../../main/bridge/tables/bridge-object.ts';
import type { UploadResult } from '../../../main/files/file-check.ts';
import type { TagChange } from '../../../main/library/records/tags.ts';

type Library = BridgeObject['library'];

/** Answers how many are still there. */
export async function deleteFiles(
  library: Pick<Library, 'deleteFiles'>,
  ids: readonly string[],
): Promise<number> {
  let failed = 0;
  for (const batch of inBatches(ids, MAX_DELETE)) {
    const answer = await library.deleteFiles(batch).catch(() => undefined);
    failed += answer?.failed ?? batch.length;
  }
  return failed;
}

/** Answers how many had no room for another tag. */
export async function tagFiles(
  library: Pick<Library, 'tagFiles'>,
  ids: readonly string[],
  change: TagChange,
): Promise<number> {
  let full = 0;
  for (const batch of inBatches(ids, MAX_TAG_ITEMS)) full += (await library.tagFiles(batch, change)).full;
  return full;
}

/**
 * A file that is dragged out of the list and let go over it again comes back as its own local copy, which lies in a
 * folder named for it. Adding that would double the file.
 */
export function withoutOwnCopies(paths: readonly string[], files: readonly { id: string }[]): string[] {
  const ids = new Set<string | undefined>(files.map(({ id }) => id));
  return paths.filter((path) => !ids.has(path.split(/[\\/]/).at(-2)));
}

/** Fails only when none of the files was looked at. */
export async function uploadFiles(
  files: Pick<BridgeObject['files'], 'upload'>,
  paths: readonly string[],
): Promise<Pick<UploadResult, 'name' | 'ok' | 'error'>[]> {
  const results: UploadResult[] = [];
  for (const batch of inBatches(paths, MAX_BATCH)) {
    try {
      results.push(...(await files.upload(batch)));
    } catch (failure) {
      if (results.length === 0) throw failure;
      results.push(...batch.map((name) => ({ name, ok: false })));
    }
  }
  return results;
}
