/** What the agent daemon leaves on this computer for the core to find: copies of sent files, and lists of others. */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { jsonOf } from '../../base/values/json.ts';
import { readAll, recordOf } from '../../base/values/stored-values.ts';
import type { FileReference } from '../../conversation/message/handed-context.ts';
import { isControl } from '../cache/file-names.ts';

const ATTACHMENTS_DIR = '.noriva/attachments';
const NAME_MAX = 120;
const LONGEST_EXTENSION = 16;
const SAFE_ID = /^[A-Za-z0-9_-]{1,128}$/;

/** A file that a turn saved outside the shared folder. */
export interface OutsideFile {
  name: string;
  path: string;
}

/** Where the copy of a file that the person sent lies in the shared folder. */
export function sentCopyPath({ id, name }: Pick<FileReference, 'id' | 'name'>): string {
  return `${ATTACHMENTS_DIR}/${id}/${safeName(name)}`;
}

/** The daemon names its copies by the same rule, to the letter: that is why this is not the cache's. */
export function safeName(given: string): string {
  const name =
    [...(given.split(/[/\\]/).at(-1) ?? '')]
      .map((character) => (isControl(character) || '<>:"|?*'.includes(character) ? '_' : character))
      .join('')
      .replace(/^[.\s]+|(?<![.\s])[.\s]+$/g, '') || 'file';
  if (name.length <= NAME_MAX) return name;
  const dot = name.lastIndexOf('.');
  const extension = dot > 0 && name.length - dot <= LONGEST_EXTENSION ? name.slice(dot) : '';
  return name.slice(0, NAME_MAX - extension.length) + extension;
}

export function outsideFilesDir(stateDir: string): string {
  return join(stateDir, 'outside-files');
}

export async function readOutside(folder: string, taskId: string): Promise<OutsideFile[]> {
  if (!SAFE_ID.test(taskId)) return [];
  const list = await readFile(join(folder, `${taskId}.json`), 'utf8').catch(() => '');
  return readAll(jsonOf(list), (entry) => {
    const { name, path } = recordOf(entry);
    return typeof name === 'string' && typeof path === 'string' ? { name, path } : undefined;
  });
}
