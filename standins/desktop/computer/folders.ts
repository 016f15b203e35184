import { mkdirSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { played } from './platform.ts';

/** The home folder as the application sees it. Runs with homes of their own share nothing. */
export const home = process.env.NORIVA_HOME_FOLDER ?? homedir();

const APPLICATION_DATA = {
  darwin: ['Library', 'Application Support'],
  win32: ['AppData', 'Roaming'],
  linux: ['.config'],
};

export const folders: Record<string, string> = {
  home,
  appData: join(home, ...APPLICATION_DATA[played]),
  temp: process.env.NORIVA_HOME_FOLDER ? join(home, 'Temporary') : tmpdir(),
  downloads: join(home, 'Downloads'),
  exe: process.execPath,
};

/** What belongs to the system and not to the application: the browser's profile, the key store. */
export const systemFolder = join(home, '.noriva-stand-in');

for (const folder of [systemFolder, folders.temp])
  if (folder) mkdirSync(folder, { recursive: true, mode: 0o700 });
