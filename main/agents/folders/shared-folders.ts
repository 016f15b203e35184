/**
 * The folders in which the agents of this computer may work. The list is a file that the daemon reads and people may
 * edit, so what an entry holds besides its path, label and mark is left as it is.
 */
import { mkdir, realpath, stat } from 'node:fs/promises';
import { basename, isAbsolute, join } from 'node:path';
import { t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import { jsonOf } from '../../base/values/json.ts';
import { isRecord, present, type StoredRecord, trimmedText } from '../../base/values/stored-values.ts';
import { codePoints } from '../../base/values/text.ts';
import { withFileLock } from '../state-folder/file-lock.ts';
import { readableJson, textIfThere, writeStateFile } from '../state-folder/state-folder.ts';
import type { ListedFolder } from './shared-folder.ts';

const MAX_LABEL_LENGTH = 60;

/** The failure of a folder operation. Its message is shown to the user. */
export class FolderError extends Error {
  override name = 'FolderError';
}

/** Folders are named by their paths as shown. Every change answers the new list. */
export interface SharedFolders {
  readFolders: () => Promise<ListedFolder[]>;
  addFolder: (path: string) => Promise<ListedFolder[]>;
  removeFolder: (path: string) => Promise<ListedFolder[]>;
  setDefaultFolder: (path: string) => Promise<ListedFolder[]>;
  /** A blank label brings the folder's own name back. */
  renameFolder: (path: string, label: string) => Promise<ListedFolder[]>;
  /** Shares it, as the default where there is none yet, and answers its real path. */
  useFolder: (path: string) => Promise<string>;
  /** Gives a computer that never had a list its first folder. A list that was emptied stays so. */
  ensureNorivaFolder: () => Promise<void>;
}

export interface SharedFoldersDeps {
  stateDir: string;
  home: string;
  platform: NodeJS.Platform;
  wording: Pick<DeviceWording, 'onThis'>;
}

interface SharedFolder extends StoredRecord {
  path: string;
}

export function createSharedFolders({ stateDir, home, platform, wording }: SharedFoldersDeps): SharedFolders {
  const file = join(stateDir, 'workspaces.json');
  const norivaFolder = join(home, 'Noriva');
  const pathOf = ({ path }: SharedFolder) => (path.startsWith('~/') ? join(home, path.slice(2)) : path);

  async function readEntries(): Promise<SharedFolder[]> {
    const stored = jsonOf((await textIfThere(file)) ?? '[]');
    if (!Array.isArray(stored)) throw new FolderError(wording.onThis(t('errors.folders-unread')));
    return stored.filter((entry): entry is SharedFolder => isRecord(entry) && typeof entry.path === 'string');
  }

  async function shown(entries: SharedFolder[]): Promise<ListedFolder[]> {
    const own = await identityOf(norivaFolder);
    return Promise.all(
      entries.map(async (entry) => ({
        path: pathOf(entry),
        label: trimmedText(entry.label) ?? basename(pathOf(entry)),
        isDefault: entry === defaultOf(entries),
        noriva: own !== undefined && own === (await identityOf(pathOf(entry))),
      })),
    );
  }

  async function identityOf(path: string): Promise<string | undefined> {
    const real = await realpath(path).catch(() => undefined);
    return platform === 'win32' ? real?.toLowerCase() : real;
  }

  async function edit(change: (entries: SharedFolder[]) => SharedFolder[]): Promise<ListedFolder[]> {
    const edited = await withFileLock(file, async () => {
      const before = await readEntries();
      const after = change(before);
      if (readableJson(after) !== readableJson(before)) await writeStateFile(file, readableJson(after));
      return after;
    });
    return shown(edited);
  }

  const find = (entries: SharedFolder[], path: string) => entries.find((entry) => pathOf(entry) === path);

  function editListed(
    path: string,
    change: (entries: SharedFolder[], listed: SharedFolder) => SharedFolder[],
  ) {
    return edit((entries) => {
      const listed = find(entries, path);
      if (!listed) throw new FolderError(t('errors.folder-not-listed'));
      return change(entries, listed);
    });
  }

  function withFolder(entries: SharedFolder[], path: string): SharedFolder[] {
    if (find(entries, path)) return entries;
    return [...entries, entries.length === 0 ? { path, default: true } : { path }];
  }

  return {
    readFolders: async () => shown(await readEntries()),
    async addFolder(path) {
      const real = await realFolder(path);
      return edit((entries) => withFolder(entries, real));
    },
    removeFolder: (path) =>
      editListed(path, (entries, listed) => {
        const rest = entries.filter((entry) => entry !== listed);
        return marked(rest, defaultOf(entries) === listed ? rest[0] : defaultOf(entries));
      }),
    setDefaultFolder: (path) => editListed(path, marked),
    async renameFolder(path, given) {
      const label = trimmedText(given);
      if (codePoints(label ?? '') > MAX_LABEL_LENGTH) throw new FolderError(t('errors.name-too-long'));
      return editListed(path, (entries, listed) =>
        entries.map((entry) => (entry === listed ? present({ ...entry, label }) : entry)),
      );
    },
    async useFolder(path) {
      const real = await realFolder(path);
      await edit((before) => {
        const entries = withFolder(before, real);
        return entries.some(isMarked) ? entries : marked(entries, find(entries, real));
      });
      return real;
    },
    ensureNorivaFolder: () =>
      withFileLock(file, async () => {
        if ((await textIfThere(file)) !== undefined) return;
        await mkdir(norivaFolder, { recursive: true });
        await writeStateFile(file, readableJson([{ path: await realpath(norivaFolder), default: true }]));
      }),
  };
}

const isMarked = (entry: SharedFolder) => entry.default === true;

function defaultOf(entries: SharedFolder[]): SharedFolder | undefined {
  return entries.find(isMarked) ?? entries[0];
}

function marked(entries: SharedFolder[], chosen: SharedFolder | undefined): SharedFolder[] {
  return entries.map((entry) => present({ ...entry, default: entry === chosen || undefined }));
}

/** Links are resolved, so that what is shared is the folder that the person saw, wherever the link leads later. */
async function realFolder(path: string): Promise<string> {
  if (!isAbsolute(path)) throw new FolderError(t('errors.choose-folder'));
  const real = await realpath(path).catch(() => undefined);
  if (real === undefined || !(await isFolder(real))) throw new FolderError(t('errors.folder-gone'));
  return real;
}

export function isFolder(path: string): Promise<boolean> {
  return stat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
}
