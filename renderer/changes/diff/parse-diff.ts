/** Agents write diffs more or less to the format. Whatever isn't understood is a line of context: nothing is refused. */

export interface DiffLine {
  kind: 'add' | 'del' | 'ctx';
  /** Its numbers in the old and the new file, where its hunk's head tells them. */
  old?: number;
  new?: number;
  text: string;
}

export interface DiffHunk {
  /** Empty for a hunk without a head that can be read. */
  head: string;
  lines: DiffLine[];
}

const HUNK_HEAD = /^@@ -(\d+)(?:,\d+)? \+(\d+)(?:,\d+)? @@ ?(.*)$/;
const FILE_HEAD =
  /^(?:diff|index|---|\+\+\+|(?:new|old|deleted)(?: file)? mode|(?:dis)?similarity index|(?:rename|copy) (?:from|to)) /;

export function parseDiff(diff: string): DiffHunk[] {
  const hunks: DiffHunk[] = [];
  let hunk: DiffHunk | undefined;
  let next: { old: number; new: number } | undefined;
  const open = (head: string) => {
    const opened = { head, lines: [] };
    hunks.push(opened);
    return opened;
  };

  for (const written of linesOf(diff)) {
    if (written.startsWith('@@')) {
      const head = HUNK_HEAD.exec(written);
      next = head ? { old: Number(head[1]), new: Number(head[2]) } : undefined;
      hunk = open(head ? written : '');
      continue;
    }
    if (!hunk && FILE_HEAD.test(written)) continue;
    hunk ??= open('');
    if (written.startsWith('\\')) continue;
    const line = lineOf(written);
    if (next && line.kind !== 'add') line.old = next.old++;
    if (next && line.kind !== 'del') line.new = next.new++;
    hunk.lines.push(line);
  }
  return hunks.filter(({ lines }) => lines.length > 0);
}

/** A diff that was written on Windows ends its heads with a carriage return, too. */
function linesOf(diff: string): string[] {
  const lines = diff.split(/\r?\n/);
  if (lines.at(-1) === '') lines.pop();
  return lines;
}

function lineOf(written: string): DiffLine {
  if (written.startsWith('+')) return { kind: 'add', text: written.slice(1) };
  if (written.startsWith('-')) return { kind: 'del', text: written.slice(1) };
  return { kind: 'ctx', text: written.startsWith(' ') ? written.slice(1) : written };
}
