/** Tagging and pinning. The back end answers with the rows as they are now, which may be more than were asked. */
import type { TaggedKind } from '../../account/back-end/tags.ts';
import { readAll } from '../../base/values/stored-values.ts';
import type { LibraryScope } from '../mirror/scope.ts';
import type { TagRecord } from '../mirror/stored-records.ts';
import { type Shown, writeOptimistically } from '../mirror/writes.ts';
import {
  isSameTag,
  MAX_TAGS_PER_ITEM,
  type TagChange,
  type TagKind,
  type TagOutcome,
} from '../records/tags.ts';
import { deleteTodoTag } from '../todos/writes/todo-changes.ts';
import { isOutdated, readItemTags, tagKey } from './item-tags.ts';

export const tagSessions = tagging('session');
export const tagFiles = tagging('file');

/**
 * Makes the function that tags items of one kind. It works out the new rows here so that they can
 * show before the answer, and takes the number of overflowed entries from the back end, not from
 * its own count.
 */
function tagging(kind: TaggedKind) {
  return async (
    scope: LibraryScope,
    ids: readonly string[],
    { add, remove }: TagChange,
  ): Promise<TagOutcome> => {
    const changed = rowsOf(scope, kind, ids).map((row) => {
      const tags = row.tags.filter((tag) => !remove.includes(tag));
      // Removing comes first and so makes room: an item at the limit that loses one tag and is
      // given two new ones takes only the first. The push goes to the filtered copy, not to the
      // mirrored row.
      for (const tag of add) if (tags.length < MAX_TAGS_PER_ITEM && !tags.includes(tag)) tags.push(tag);
      return { ...row, tags };
    });
    const { overflowed = [] } = await writeTags(scope, changed, () =>
      scope.deps.api.applyItemTags(kind, [...ids], { add, remove }),
    );
    return { full: overflowed.length };
  };
}

/** Keeps what the back end took, and fails afterwards when it skipped any. */
export async function pinSessions(
  scope: LibraryScope,
  ids: readonly string[],
  pinned: boolean,
): Promise<void> {
  const now = new Date(scope.deps.now()).toISOString();
  // Pinning again keeps the earlier time, and undefined is what `pinnedOf` reads as not pinned.
  const changed = rowsOf(scope, 'session', ids).map((row) => ({
    ...row,
    pinnedAt: pinned ? (row.pinnedAt ?? now) : undefined,
  }));
  const { skipped = [] } = await writeTags(scope, changed, () =>
    scope.deps.api.pinItemTags('session', [...ids], pinned),
  );
  if (skipped.length > 0) throw new Error('Some sessions could not be pinned.');
}

export async function deleteTag(scope: LibraryScope, kind: TagKind, name: string): Promise<void> {
  if (kind === 'todo') return deleteTodoTag(scope, name);
  // The key prefix keeps the other kinds out, and only rows that carry the tag are changed. Names
  // are matched by `isSameTag` in both steps, so a row that is picked also loses the tag.
  const changed = [...scope.tags.items().values()]
    .filter(({ id, tags }) => id.startsWith(tagKey(kind, '')) && tags.some((tag) => isSameTag(tag, name)))
    .map((row) => ({ ...row, tags: row.tags.filter((tag) => !isSameTag(tag, name)) }));
  await writeTags(scope, changed, () => scope.deps.api.removeItemTag(kind, name));
}

/**
 * An item without a row gets one with no tags, so that it can be tagged or pinned for the first
 * time.
 */
function rowsOf({ tags }: LibraryScope, kind: TaggedKind, ids: readonly string[]): TagRecord[] {
  return ids.map((id) => tagKey(kind, id)).map((id) => tags.get(id) ?? { id, tags: [], updatedAt: '' });
}

function writeTags<Answer extends { items: unknown }>(
  scope: LibraryScope,
  changed: readonly TagRecord[],
  send: () => Promise<Answer>,
): Promise<Answer> {
  const shown: Shown<TagRecord> = changed.map((row) => [row.id, row]);
  return writeOptimistically(scope, scope.tags, {
    shown,
    send,
    settle: (answer) => settleTags(scope, answer),
  });
}

/**
 * Saves the answered rows unless a newer one is already held; a row of the same time is saved. The
 * answer is handed on because the callers read `overflowed` and `skipped` from it.
 */
function settleTags<Answer extends { items: unknown }>({ tags }: LibraryScope, answer: Answer): Answer {
  tags.save(readAll(answer.items, readItemTags).filter((row) => !isOutdated(row, tags.truth(row.id))));
  return answer;
}
