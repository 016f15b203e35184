import { type FileDiff, TURN_CHANGES_ITEM, type TurnItem } from '../events/turn-item.ts';

/** A file that a turn changed, with its diffs in the order of the turn. */
export interface ChangedFile {
  path: string;
  added: number;
  removed: number;
  new?: true;
  diffs: FileDiff[];
}

/** The files that steps changed. When asked to, counts edits that name a file without showing what changed in it. */
export function editedFiles(
  items: readonly TurnItem[] = [],
  { withLocations = false }: { withLocations?: boolean } = {},
): ChangedFile[] {
  const files = new Map<string, ChangedFile>();
  const fileAt = (path: string): ChangedFile => {
    const file = files.get(path) ?? { path, added: 0, removed: 0, diffs: [] };
    files.set(path, file);
    return file;
  };
  for (const item of items) {
    if (item.type !== 'tool' || item.status !== 'completed' || item.id === TURN_CHANGES_ITEM) continue;
    const { toolKind, content = [], locations = [] } = item.tool;
    if (withLocations && toolKind === 'edit' && !content.some(({ diff }) => diff)) locations.forEach(fileAt);
    for (const { diff } of content) {
      if (!diff) continue;
      const file = fileAt(diff.path);
      file.added += diff.added;
      file.removed += diff.removed;
      if (diff.new) file.new = true;
      file.diffs.push(diff);
    }
  }
  return [...files.values()];
}

export function changeTotals(files: readonly ChangedFile[]): { added: number; removed: number } {
  const totals = { added: 0, removed: 0 };
  for (const { added, removed } of files) {
    totals.added += added;
    totals.removed += removed;
  }
  return totals;
}
