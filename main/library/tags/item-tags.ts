/** The tags and pins of sessions and files, as they show. */
import type { TaggedKind } from '../../account/back-end/tags.ts';
import { recordOf, unlessEmpty } from '../../base/values/stored-values.ts';
import { isText } from '../../base/values/whole-record.ts';
import type { LibraryScope } from '../mirror/scope.ts';
import { readTagRecord, type TagRecord } from '../mirror/stored-records.ts';

export function tagKey(kind: string, id: string): string {
  return `${kind}:${id}`;
}

/** A row as the back end answers it. */
export function readItemTags(value: unknown): TagRecord | undefined {
  const { kind, id, ...row } = recordOf(value);
  return isText(kind) && isText(id) ? readTagRecord({ id: tagKey(kind, id), ...row }) : undefined;
}

/** An older row may come after a newer one, from a pull as well as in an answer. */
export function isOutdated(row: TagRecord, known: TagRecord | undefined): boolean {
  return known !== undefined && known.updatedAt > row.updatedAt;
}

export function tagsOf({ tags }: LibraryScope, kind: TaggedKind, id: string): string[] | undefined {
  const row = tags.get(tagKey(kind, id));
  return row && unlessEmpty(row.tags);
}

export function pinnedOf({ tags }: LibraryScope, sessionId: string): boolean {
  return tags.get(tagKey('session', sessionId))?.pinnedAt !== undefined;
}

export function pinnedSessions(scope: LibraryScope, sessionIds: readonly string[]): Set<string> {
  return new Set(sessionIds.filter((id) => pinnedOf(scope, id)));
}

export function pinnedFirst<Row extends { pinned?: true }>(rows: readonly Row[]): Row[] {
  return [...rows.filter(({ pinned }) => pinned), ...rows.filter(({ pinned }) => !pinned)];
}
