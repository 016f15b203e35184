import { PAGE, type TreeState } from './tree-state.ts';

export type ValueKind = 'null' | 'array' | 'object' | 'string' | 'number' | 'boolean';

export interface NodeRow {
  path: string;
  depth: number;
  /** Its key or its place; the whole document has none. */
  label?: string;
  kind: ValueKind;
  text: string;
  /** Only what holds something opens and closes. */
  open?: boolean;
}

/** Stands for the children of a list that aren't drawn yet. */
export interface MoreRow {
  path: string;
  depth: number;
  hidden: number;
}

export type TreeRow = NodeRow | MoreRow;

/** So many rows, and nothing more opens by itself. */
const MAX_AUTO_ROWS = 5000;

type Visit = Pick<NodeRow, 'path' | 'depth' | 'label'> & { value: unknown };

/** The rows in the document's order. It may be nested thousands of levels deep, so what is left to visit is a list. */
export function buildRows(document: unknown, tree: TreeState): TreeRow[] {
  const rows: TreeRow[] = [];
  const left: (Visit | MoreRow)[] = [{ value: document, path: '', depth: 0 }];
  for (let next = left.pop(); next; next = left.pop()) {
    if ('hidden' in next) {
      rows.push(next);
      continue;
    }
    const { value, ...place } = next;
    const { path, depth } = place;
    const kind = kindOf(value);
    const held = childrenOf(value);
    if (!held) {
      rows.push({ ...place, kind, text: textOf(value) });
      continue;
    }
    const { count, childAt } = held;
    const [opening, closing] = kind === 'array' ? '[]' : '{}';
    const text = `${opening}${count || ''}${closing}`;
    if (count === 0) {
      rows.push({ ...place, kind, text });
      continue;
    }
    const open = tree.toggled.get(path) ?? (depth < tree.depth && rows.length < MAX_AUTO_ROWS);
    rows.push({ ...place, kind, text, open });
    if (!open) continue;

    const shown = Math.min(count, tree.shown.get(path) ?? PAGE);
    if (shown < count) left.push({ path, depth: depth + 1, hidden: count - shown });
    for (let each = shown - 1; each >= 0; each--) {
      const [label, child] = childAt(each);
      left.push({ value: child, path: `${path}/${pointerPart(label)}`, depth: depth + 1, label });
    }
  }
  return rows;
}

function kindOf(value: unknown): ValueKind {
  if (value === null) return 'null';
  if (Array.isArray(value)) return 'array';
  const type = typeof value;
  return type === 'string' || type === 'number' || type === 'boolean' ? type : 'object';
}

interface Children {
  count: number;
  childAt: (place: number) => [label: string, value: unknown];
}

function childrenOf(value: unknown): Children | undefined {
  if (Array.isArray(value)) return { count: value.length, childAt: (place) => [String(place), value[place]] };
  if (typeof value !== 'object' || value === null) return undefined;
  const held: Readonly<Record<string, unknown>> = { ...value };
  const keys = Object.keys(held);
  return {
    count: keys.length,
    childAt(place) {
      const key = keys[place] ?? '';
      return [key, held[key]];
    },
  };
}

/** A number too large for the page is not the "null" that JSON would make of it. */
function textOf(value: unknown): string {
  return typeof value === 'number' ? String(value) : JSON.stringify(value);
}

function pointerPart(key: string): string {
  return key.replaceAll('~', '~0').replaceAll('/', '~1');
}
