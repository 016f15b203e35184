/** The forms that a request's payload takes: a command, a change to one file, a plan's list, or any text. */

export interface LineChange {
  path: string;
  rows: { added: boolean; text: string }[];
}

/** A path, and under it nothing but added and removed lines. */
export function parseDiff(payload: string): LineChange | undefined {
  const [path, ...lines] = payload.split('\n');
  if (!path || /^[-+] /.test(path) || lines.length === 0) return undefined;
  if (!lines.every((line) => /^[-+](?: |$)/.test(line))) return undefined;
  return { path, rows: lines.map((line) => ({ added: line.startsWith('+'), text: line.slice(2) })) };
}

/** The items of a plan that is nothing but a list. */
export function planRows(plan: string): string[] | undefined {
  const rows: string[] = [];
  for (const line of plan.split(/\r?\n/)) {
    if (line.trim() === '') continue;
    const item = /^\s*(?:\d+[.)]|[-*])\s+(\S.*)$/.exec(line)?.[1];
    if (item) rows.push(item.trimEnd());
    else if (/^\s/.test(line) && rows.length > 0) rows.push(`${rows.pop()} ${line.trim()}`);
    else return undefined;
  }
  return rows.length > 0 ? rows : undefined;
}
