/*
 * Collects the tag rows changed since a mark, page by page, and keeps the newest row for each
 * item. The mark of the last page becomes the next starting point.
 */
import { answeredMark, answeredRows, type Pulled, pagesOf } from '../mirror/refresh.ts';
import type { LibraryScope } from '../mirror/scope.ts';
import type { TagRecord } from '../mirror/stored-records.ts';
import { isOutdated, readItemTags } from './item-tags.ts';

export async function pullTags(scope: LibraryScope, since: string): Promise<Pulled<TagRecord>> {
  const rows = new Map<string, TagRecord>();
  let mark = since;
  const ask = (cursor?: string) => scope.deps.api.syncItemTags(since, cursor);
  for await (const page of pagesOf(scope, ask, 'The item tag sync cursor did not advance.')) {
    for (const row of answeredRows(page.items, readItemTags)) {
      if (!isOutdated(row, rows.get(row.id))) rows.set(row.id, row);
    }
    mark = page.highWaterMark;
  }
  return {
    changed: [...rows.values()],
    since: answeredMark(mark),
    // Compares with the row held when this is called, which may have become newer during the pull.
    keep: (row) => !isOutdated(row, scope.tags.truth(row.id)),
  };
}
