/*
 * Describes the back end's tag calls as data: each entry joins a route, a function that builds the
 * query or body from typed arguments, and a reader of the answer. To-dos are kept out of the item
 * calls by type and have a removal route of their own.
 */
import type { TagChange, TagKind } from '../../library/records/tags.ts';
import { get, given, nothing, post, whole } from './operation.ts';

/** A to-do's tags are part of the to-do. */
export type TaggedKind = Exclude<TagKind, 'todo'>;

export interface ItemTags {
  kind: TaggedKind;
  id: string;
  tags: string[];
  updatedAt: string;
  /**
   * Can be missing as well as null, so test for both before reading it as a time.
   */
  pinnedAt?: string | null;
}

export interface TagPage {
  items: ItemTags[];
  nextCursor?: string;
  highWaterMark: string;
}

export const tags = {
  syncItemTags: get(
    '/sessions/item-tags/sync',
    (since: string, cursor?: string) => ({ query: { since, ...given({ cursor }) } }),
    whole<TagPage>,
  ),
  applyItemTags: post(
    '/sessions/item-tags/apply',
    (kind: TaggedKind, ids: string[], change: Partial<TagChange>) => ({ body: { kind, ids, ...change } }),
    /** `overflowed`: the items that had no room for another tag. */
    whole<{ items: ItemTags[]; overflowed?: string[] }>,
  ),
  pinItemTags: post(
    '/sessions/item-tags/pin',
    (kind: TaggedKind, ids: string[], pinned: boolean) => ({ body: { kind, ids, pinned } }),
    whole<{ items: ItemTags[]; skipped?: string[] }>,
  ),
  removeItemTag: post(
    '/sessions/item-tags/remove',
    (kind: TaggedKind, name: string) => ({ body: { kind, name } }),
    whole<{ items: ItemTags[] }>,
  ),
  removeTodoTag: post('/sessions/inbox-items/tags/remove', (name: string) => ({ body: { name } }), nothing),
};
