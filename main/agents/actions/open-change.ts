/**
 * Opens a file that a turn changed. The path is an agent's word, so it leads nowhere but into the conversation's
 * shared folder, whether by ".." or by a link, and the file is never run.
 */
import { realpath } from 'node:fs/promises';
import { isAbsolute, join, relative, sep } from 'node:path';
import { t } from '../../../catalogs/app-language.ts';
import type { DeviceWording } from '../../../catalogs/device-wording.ts';
import type { ChangeAction } from '../../conversation/files/agent-output.ts';
import { type FileShell, openSafely } from '../../files/opening/open-safely.ts';
import { isFolder } from '../folders/shared-folders.ts';

/** Its message is what the page shows. */
export class OpenChangeError extends Error {
  override name = 'OpenChangeError';
}

export interface OpenChangeDeps {
  /** The shared folder that the conversation names. */
  workspaceId: () => Promise<string | undefined>;
  folders: () => Promise<readonly { path: string }[]>;
  idOf: (path: string) => string | undefined;
  shell: Pick<FileShell, 'openPath' | 'showItemInFolder'>;
  copy: (text: string) => unknown;
  platform: NodeJS.Platform;
  wording: Pick<DeviceWording, 'onThis'>;
}

export async function openChange(
  deps: OpenChangeDeps,
  path: string,
  missing: 'folder' | 'fail' = 'folder',
  action: ChangeAction = 'open',
): Promise<void> {
  const { shell } = deps;
  const folder = await sharedFolder(deps);
  const named = join(folder, path);
  if (isAbsolute(path) || !liesBelow(folder, named)) throw outside();
  if (action === 'copy-path') {
    await deps.copy(named);
    return;
  }

  const realFolder = (await isFolder(folder)) ? await realpath(folder) : undefined;
  const file = await realpath(named).catch(() => undefined);
  if (!file) {
    // On a drive that isn't there, even the folder is gone.
    if (missing === 'fail' || !realFolder) throw new OpenChangeError(t('agent.changes-pane.open-failed'));
    shell.showItemInFolder(realFolder);
    return;
  }
  if (!realFolder || !liesBelow(realFolder, file)) throw outside();
  const isOpened = action === 'open' && (await openSafely(shell, deps.platform)(file)) === '';
  if (!isOpened) shell.showItemInFolder(file);
}

/** Pages never get the system's own words for a failure. */
export function explainOpenFailure(cause: unknown): never {
  if (cause instanceof OpenChangeError) throw cause;
  throw new OpenChangeError(t('agent.changes-pane.open-failed'), { cause });
}

async function sharedFolder({ workspaceId, folders, idOf, wording }: OpenChangeDeps): Promise<string> {
  const id = await workspaceId();
  const folder = id && (await folders()).find(({ path }) => idOf(path) === id);
  if (!folder) throw new OpenChangeError(wording.onThis(t('errors.conversation-elsewhere')));
  return folder.path;
}

function liesBelow(folder: string, path: string): boolean {
  const way = relative(folder, path);
  return way !== '' && !isAbsolute(way) && way.split(sep)[0] !== '..';
}

function outside(): OpenChangeError {
  return new OpenChangeError(t('errors.outside-shared-folder'));
}
