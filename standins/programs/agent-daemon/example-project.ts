/** The one folder in which the scripted agent works. It makes it for itself, and writes in no other. */
import { existsSync, mkdirSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { listOf, recordOf } from '../../../main/base/values/stored-values.ts';
import type { FileDiff } from '../../../main/conversation/events/turn-item.ts';
import type { Restored } from '../../services/daemons/daemon-wire.ts';
import { read, STATE, write } from './state.ts';

/**
 * The real path is taken when the module loads, so the state folder must exist by then.
 */
export const PROJECT = join(realpathSync(STATE), 'tide-tables');

const FILES = {
  'README.md': '# Tide tables\n\nHigh and low water for the harbours along the coast, a week ahead.\n',
  'docs/TODO.md': '# To do\n\n- [ ] Write the release notes\n',
  'data/harbours.csv': 'harbour,high,low\nAlmvik,05:12,11:31\nNordhavn,05:48,12:02\n',
  'src/tides.ts': `import { readHarbours } from './harbours.ts';

const TIDE_MINUTES = 745;

/** The next high water in a harbour. */
export function nextHighWater(name: string, now: Date): Date {
  const harbour = readHarbours().find((each) => each.name === name);
  let high = harbour.high;
  while (high < now) high = later(high, TIDE_MINUTES);
  return high;
}
`,
};

/** A file that was not there has no text before. */
export interface Change {
  path: string;
  before?: string;
  after: string;
}

export function makeProject(): void {
  // Only a missing folder is filled. Edits survive a restart, and a single deleted file isn't
  // brought back.
  if (!existsSync(PROJECT)) for (const [path, text] of Object.entries(FILES)) put(path, text);
}

/** As the folder in which new threads begin. */
export function shareProject(): void {
  // The project's earlier entry is dropped, so sharing it twice still leaves one, and the other
  // folders lose their default, so that it is the only one.
  const others = listOf(read('workspaces.json'))
    .map(recordOf)
    .filter(({ path }) => path !== PROJECT)
    .map((folder) => ({ ...folder, default: undefined }));
  write('workspaces.json', [...others, { path: PROJECT, default: true }]);
}

export function textOfFile(path: string): string | undefined {
  return existsSync(join(PROJECT, path)) ? readFileSync(join(PROJECT, path), 'utf8') : undefined;
}

export function put(path: string, text: string | undefined): void {
  const file = join(PROJECT, path);
  mkdirSync(dirname(file), { recursive: true });
  // No text means no file, which undoes the making of one. The file must exist, because rmSync
  // throws otherwise.
  if (text === undefined) rmSync(file);
  else writeFileSync(file, text);
}

export function withLine(path: string, line: string): Change {
  const before = textOfFile(path);
  // A last line without a line break gets one first, so that the new line doesn't run on from it.
  // A missing or empty file ends up with the new line alone. Nothing is written here; that takes a
  // put of the result.
  return { path, before, after: `${before?.replace(/([^\n])$/, '$1\n') ?? ''}${line}\n` };
}

export function withReplaced(path: string, old: string, replacement: string): Change {
  const before = textOfFile(path);
  // Only the first occurrence is replaced. If there is none, the text stays as it was, and a
  // missing file gives an empty one.
  return { path, before, after: before?.replace(old, replacement) ?? '' };
}

/** One hunk: all that lies between the lines that both texts begin and end with. */
export function diffOf({ path, before, after }: Change): FileDiff {
  // Text that ends in a line break splits into one empty piece too many, which is cut off. No text
  // gives no lines.
  const linesOf = (text = '') => text.split('\n').slice(0, -1);
  const [old, now] = [linesOf(before), linesOf(after)];
  // The counts are taken before the loops below use up both lists. A fourth line added to a file
  // of three gives "-1,3 +1,4", and a new file begins with "-0,0".
  const lengths = `-${Math.min(old.length, 1)},${old.length} +1,${now.length}`;
  const first: string[] = [];
  const last: string[] = [];
  // The check of the length matters: two empty lists would compare undefined with undefined and
  // never stop.
  while (old.length > 0 && old[0] === now[0]) {
    first.push(...old.splice(0, 1));
    now.shift();
  }
  // This sees only what the first loop left, so no line counts both as beginning and as end.
  while (old.length > 0 && old.at(-1) === now.at(-1)) {
    last.unshift(...old.splice(-1));
    now.pop();
  }
  const signed = (sign: string, lines: string[]) => lines.map((line) => `${sign}${line}\n`).join('');
  const diff = `@@ ${lengths} @@\n${signed(' ', first)}${signed('-', old)}${signed('+', now)}${signed(' ', last)}`;
  // By now both lists hold just the lines that differ, so their lengths are the numbers removed
  // and added.
  return { path, diff, added: now.length, removed: old.length, ...(before === undefined && { new: true }) };
}

/** A file that somebody changed afterwards is left alone. */
export function takeBack(changes: Change[], { restore }: { restore?: true }): Restored {
  // All files are compared before any is put back. Without restore this only counts: of three
  // changes with one edited since, it answers restore 2 and skip 1.
  const untouched = changes.filter(({ path, after }) => textOfFile(path) === after);
  if (restore) for (const { path, before } of untouched) put(path, before);
  return { restore: untouched.length, skip: changes.length - untouched.length };
}
