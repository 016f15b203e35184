import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const ON_PATH = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge'];

const MAC_APPLICATIONS = ['Google Chrome', 'Chromium', 'Microsoft Edge'].map(
  (name) => `/Applications/${name}.app/Contents/MacOS/${name}`,
);

const WINDOWS_PROGRAMS = [
  'Google\\Chrome\\Application\\chrome.exe',
  'Chromium\\Application\\chrome.exe',
  'Microsoft\\Edge\\Application\\msedge.exe',
];

/** The Chromium, Chrome or Edge of this machine; `NORIVA_BROWSER` names another. */
export function findBrowser(): string {
  const found = process.env.NORIVA_BROWSER ?? usualPlaces().find(isProgram);
  if (found) return found;
  throw new Error('No Chromium, Chrome or Edge was found. Install one, or name it in NORIVA_BROWSER.');
}

/** Where nobody looks on, Chromium's shell without a user interface does it for half the work. It shows no PDF. */
export function findUnseenBrowser(): string {
  return process.env.NORIVA_BROWSER ?? onPath('chromium-headless-shell').find(isProgram) ?? findBrowser();
}

/** Those of every system: what isn't of this one isn't there. */
function usualPlaces(): string[] {
  const { ProgramFiles, 'ProgramFiles(x86)': older, LOCALAPPDATA } = process.env;
  const windowsFolders = [ProgramFiles, older, LOCALAPPDATA].filter((folder) => folder !== undefined);
  return [
    ...windowsFolders.flatMap((folder) => WINDOWS_PROGRAMS.map((program) => join(folder, program))),
    ...MAC_APPLICATIONS,
    ...ON_PATH.flatMap(onPath),
  ];
}

function onPath(name: string): string[] {
  return (process.env.PATH ?? '').split(delimiter).map((folder) => join(folder, name));
}

function isProgram(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
