/** Finds what a command would start, by looking at files. The command's name never reaches a shell. */
import { access, constants, readFile, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { pathDelimiter, pathKey, type UserSystem, withUserPath } from './user-path.ts';

const ABSOLUTE = /^(?:\/|[A-Za-z]:[\\/])/;
/** A quoted program below the shim's own folder: "%dp0%\…\tool.exe", "%~dp0\…\tool.exe". */
const SHIMMED_PROGRAM = /"%~?dp0%?\\([^"%]+\.exe)"/gi;

export async function canRun(command: string, system: UserSystem): Promise<boolean> {
  if (ABSOLUTE.test(command)) return isExecutableFile(command, system.platform);
  const searchPath = (await withUserPath(system))[pathKey(system)] ?? '';
  return (await executablesOnPath(command, searchPath, system.platform)).length > 0;
}

/** The programs that the path leads to, in its order, each once. */
export async function executablesOnPath(
  name: string,
  searchPath: string,
  platform: NodeJS.Platform,
): Promise<string[]> {
  const folders = searchPath.split(pathDelimiter(platform)).filter(Boolean);
  const found = await Promise.all(folders.map((folder) => runnable(join(folder, name), platform)));
  return [...new Set(found.filter((program) => program !== undefined))];
}

export async function isExecutableFile(path: string, platform: NodeJS.Platform): Promise<boolean> {
  try {
    if (platform !== 'win32') await access(path, constants.X_OK);
    return (await stat(path)).isFile();
  } catch {
    return false;
  }
}

async function runnable(path: string, platform: NodeJS.Platform): Promise<string | undefined> {
  if (platform !== 'win32') return (await isExecutableFile(path, platform)) ? path : undefined;
  return (await isExecutableFile(`${path}.exe`, platform)) ? `${path}.exe` : shimTarget(`${path}.cmd`);
}

/** A shim needs a shell to run. It counts only where it does no more than start a program of its own name. */
async function shimTarget(shim: string): Promise<string | undefined> {
  const sought = `${basename(shim, '.cmd').toLowerCase()}.exe`;
  const text = await readFile(shim, 'utf8').catch(() => '');
  for (const [, relative = ''] of text.matchAll(SHIMMED_PROGRAM)) {
    const program = join(dirname(shim), ...relative.split('\\'));
    if (basename(program).toLowerCase() === sought && (await isExecutableFile(program, 'win32')))
      return program;
  }
  return undefined;
}
