/**
 * A field draws each line of its text as a block of its own. The page lays out a block as a whole, so in a single one
 * every key would cost as much as the draft is long.
 */
import type { LookRun } from '../looks/look-runs.ts';

export type LineRun = Omit<LookRun, 'at'>;

export interface FieldLine {
  key: number;
  /** Without the line break. */
  runs: readonly LineRun[];
}

/** The lines around an edit are the same records as `before`, wherever it moved them, and an edited one keeps its key. */
export function linesOf(runs: readonly LineRun[], before: readonly FieldLine[]): FieldLine[] {
  const lines = cutAtBreaks(runs);
  const shortest = Math.min(lines.length, before.length);
  let head = 0;
  while (head < shortest && isSame(lines[head], before[head]?.runs)) head += 1;
  let tail = 0;
  while (head + tail < shortest && isSame(lines.at(-1 - tail), before.at(-1 - tail)?.runs)) tail += 1;

  const replaced = before.slice(head, before.length - tail);
  const unused = before.reduce((least, { key }) => Math.max(least, key + 1), 0);
  const edited = lines
    .slice(head, lines.length - tail)
    .map((runs, place) => ({ key: replaced[place]?.key ?? unused + place, runs }));
  return before.slice(0, head).concat(edited, before.slice(before.length - tail));
}

function cutAtBreaks(runs: readonly LineRun[]): LineRun[][] {
  let line: LineRun[] = [];
  const lines = [line];
  for (const { text, look, hidden } of runs) {
    for (let from = 0; from < text.length; ) {
      const found = text.indexOf('\n', from);
      const to = found < 0 ? text.length : found;
      if (to > from) line.push({ text: text.slice(from, to), look, hidden });
      if (found >= 0) {
        line = [];
        lines.push(line);
      }
      from = to + 1;
    }
  }
  return lines;
}

function isSame(one: readonly LineRun[] = [], other: readonly LineRun[] = []): boolean {
  return (
    one.length === other.length &&
    one.every(({ text, look, hidden }, place) => {
      const run = other[place];
      return run?.text === text && run.look === look && run.hidden === hidden;
    })
  );
}
