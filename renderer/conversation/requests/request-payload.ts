/** The forms that a request's payload takes: a command, a change to one file, a plan's list, or any text. */

const DETAIL_LINES = 4;
const DETAIL_CHARACTERS = 240;
const ONE_LINE = 80;
/** A change's path takes one of the lines. */
export const CHANGE_ROWS = DETAIL_LINES - 1;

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

export function isLongDetail(detail: string): boolean {
  return detail.length > DETAIL_CHARACTERS || detail.split('\n').length > DETAIL_LINES;
}

export function isLongCommand(command: string): boolean {
  return command.length > ONE_LINE || command.includes('\n');
}

export function detailStart(detail: string): string {
  return `${detail.split('\n', DETAIL_LINES).join('\n').slice(0, DETAIL_CHARACTERS)}…`;
}

export function commandStart(command: string): string {
  const end = command.indexOf('\n');
  return end < 0 ? command : `${command.slice(0, end)} …`;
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
