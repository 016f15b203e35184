/** Files and texts on their way to a place that the person chooses. Only a name that they typed replaces a file. */
import { chmod, constants, copyFile, lstat, mkdir, open, rm } from 'node:fs/promises';
import { join, parse } from 'node:path';
import { describeError } from '../../account/back-end/quarro-api-error.ts';
import { replaceFile } from '../../base/replace-file.ts';
import type { FileSource } from '../cache/cached-file.ts';
import type { FileCache } from '../cache/file-cache.ts';
import type { SavedCount } from '../file-check.ts';

/** The copies of the cache may be protected, and take that along. */
export const WRITABLE = 0o644;

export interface FileSavingDeps {
  library: { getFileInfo: (fileId: string) => Promise<FileSource> };
  cache: Pick<FileCache, 'withFile'>;
  /** Both answer nothing when the person cancels. */
  chooseFolder: () => Promise<string | undefined>;
  chooseSavePath: (name: string) => Promise<string | undefined>;
  log: (line: string) => void;
}

export interface FileSaving {
  download: (fileIds: readonly string[]) => Promise<SavedCount | null>;
  saveText: (name: string, text: string) => Promise<boolean>;
  saveTexts: (texts: readonly { name: string; text: string }[]) => Promise<SavedCount | null>;
}

export function createFileSaving(deps: FileSavingDeps): FileSaving {
  async function saveEach<Item>(
    items: readonly Item[],
    complaint: string,
    save: (item: Item, folder: string) => Promise<void>,
  ): Promise<SavedCount | null> {
    const folder = await deps.chooseFolder();
    if (!folder) return null;
    const count = { saved: 0, failed: 0 };
    for (const item of items) {
      try {
        await save(item, folder);
        count.saved += 1;
      } catch (failure) {
        deps.log(`[files] ${complaint}: ${describeError(failure)}`);
        count.failed += 1;
      }
    }
    return count;
  }

  return {
    download: (fileIds) =>
      saveEach(fileIds, 'download failed', async (fileId, folder) =>
        deps.cache.withFile(await deps.library.getFileInfo(fileId), async ({ path, name }) =>
          saveCopy(path, await freeName(folder, name)),
        ),
      ),
    async saveText(name, text) {
      const path = await deps.chooseSavePath(name);
      if (path) await replaceFile(path, text);
      return Boolean(path);
    },
    saveTexts: (texts) =>
      saveEach(texts, 'save failed', async ({ name, text }, folder) =>
        writeNew(await freeName(folder, name), text),
      ),
  };
}

async function saveCopy(path: string, saved: string): Promise<void> {
  await copyFile(path, saved, constants.COPYFILE_EXCL);
  // A network's folder may know no rights. There the file is the person's all the same.
  await chmod(saved, WRITABLE).catch(() => undefined);
}

/** "a.pdf", else "a 2.pdf", "a 3.pdf" and so on. */
async function freeName(folder: string, name: string): Promise<string> {
  await mkdir(folder, { recursive: true });
  const { name: stem, ext } = parse(name);
  for (let number = 1; ; number += 1) {
    const path = join(folder, number === 1 ? name : `${stem} ${number}${ext}`);
    if (!(await lstat(path).catch(() => undefined))) return path;
  }
}

/** Whole or not at all. */
async function writeNew(path: string, text: string): Promise<void> {
  const file = await open(path, 'wx');
  try {
    await file.writeFile(text).finally(() => file.close());
  } catch (failure) {
    await rm(path, { force: true });
    throw failure;
  }
}
