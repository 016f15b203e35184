/** One instance runs at a time. Every later start hands it its command line, by a file, and ends. */
import { mkdirSync, readdirSync, readFileSync, renameSync, rmSync, watch, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { systemFolder } from '../computer/folders.ts';
import { claim } from './instance-lock.ts';

export interface LaterStart {
  argv: string[];
  workingDirectory: string;
}

const letters = join(systemFolder, 'later-starts');

/** Answers whether this is the one instance over the folder. Only then are later starts reported. */
export function becomeOnlyInstance(folder: string, report: (start: LaterStart) => void): boolean {
  mkdirSync(letters, { recursive: true });
  if (!claim(folder)) {
    tellFirstInstance({ argv: process.argv, workingDirectory: process.cwd() });
    console.info('Noriva is open already: its window comes to the front, and this start ends.');
    return false;
  }
  for (const stale of readdirSync(letters)) rmSync(join(letters, stale));
  watch(letters, { persistent: false }, () => {
    for (const name of readdirSync(letters).filter((each) => each.endsWith('.json'))) {
      const letter = join(letters, name);
      const start: LaterStart = JSON.parse(readFileSync(letter, 'utf8'));
      rmSync(letter);
      report(start);
    }
  });
  return true;
}

/** Renamed into place, so that it is never read half written. */
function tellFirstInstance(start: LaterStart): void {
  const letter = join(letters, String(process.pid));
  writeFileSync(letter, JSON.stringify(start));
  renameSync(letter, `${letter}.json`);
}
