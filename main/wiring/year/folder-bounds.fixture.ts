/** What the computer of a random year may keep between two runs. ARCHITECTURE.md says it of the application's own files. */
import { readdirSync, statSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import type { HandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import { AUDIO_KEEP_MS, DAY_MS } from '../../dictation/history/dictation-entry.ts';
import { MOST_CACHED_BYTES, MOST_LOGGED_BYTES } from './computer-of-three.fixture.ts';

const KB = 1024;
const SPEECH = /^dictation\/\w+\/audio\//;

/** All files of a kind together, of a year and of all people. */
const BOUNDS: [files: RegExp, mostBytes: number][] = [
  [/^data-key\.bin$/, KB],
  [/^data\/\w+\.v5\.db$/, 100 * KB],
  [/^outbox\/\w+\.db$/, 300 * KB],
  [/^file-cache\//, MOST_CACHED_BYTES + KB],
  [/^logs\/main\.log(\.[123])?$/, 4 * MOST_LOGGED_BYTES],
  [/^live-text\.log(\.old)?$/, 2 * 257 * KB],
  [/^dictation\/dictation\.json$/, KB],
  [/^dictation\/\w+\/history\.db$/, 300 * KB],
  [SPEECH, 500 * KB],
  // Those of the last ten meetings.
  [/^live\/notes\.json$/, 4 * KB],
  // People's own words, which nothing deletes.
  [/^live\/earlier-notes\.json$/, 100 * KB],
  [/^live\/lines\.db$/, 100 * KB],
  [/^live\/(sessions|deletes)\.json$/, KB],
];

export function checkFolder(folder: string, now: number, fault: (line: string) => void): void {
  const held = new Map<RegExp, number>();
  for (const path of filesIn(folder)) {
    const { size, mtimeMs } = statSync(join(folder, path));
    const [kind] = BOUNDS.find(([files]) => files.test(path)) ?? [];
    if (kind) held.set(kind, (held.get(kind) ?? 0) + size);
    else fault(`${path} has no bound`);
    if (kind === SPEECH && now - mtimeMs > AUDIO_KEEP_MS + DAY_MS) fault(`${path} is still there`);
  }
  for (const [files, most] of BOUNDS) {
    const bytes = held.get(files) ?? 0;
    if (bytes > most) fault(`${files} holds ${bytes} bytes`);
  }
}

/** The disk knows only the true time: each file that was written since the last call is given that of the year. */
export function createDiskClock(folder: string, { now }: Pick<HandClock, 'now'>): () => void {
  const stamped = new Map<string, number>();
  return () => {
    const time = new Date(now());
    for (const path of filesIn(folder)) {
      const file = join(folder, path);
      if (stamped.get(path) === statSync(file).mtimeMs) continue;
      utimesSync(file, time, time);
      stamped.set(path, statSync(file).mtimeMs);
    }
  };
}

function filesIn(folder: string): string[] {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true }).filter((entry) =>
    entry.isFile(),
  );
  const paths = files.map(({ parentPath, name }) => join(parentPath, name).slice(folder.length + 1));
  return paths.map((path) => path.replaceAll('\\', '/'));
}
