import { get, given, post, whole } from './operation.ts';

export type TaggedKind = 'session' | 'file';

export interface ItemTags {
  kind: TaggedKind;
  id: string;
  tags: string[];
  updatedAt: string;
  pinnedAt?: string | null;
}

export interface TagPage {
  items: ItemTags[];
  nextCursor?: string;
  highWaterMark: string;
}

export interface TagChange {
  add?: string[];
  remove?: string[];
}

export const tags = {
  syncItemTags: get(
    '/sessions/item-tags/sync',
    (since: string, cursor?: string) => ({ query: { since, ...given({ cursor }) } }),
    whole<TagPage>,
  ),
  applyItemTags: post(
    '/sessions/item-tags/apply',
    (kind: TaggedKind, ids: string[], change: TagChange) => ({ body: { kind, ids, ...change } }),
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
  removeTodoTag: post(
    '/sessions/inbox-items/tags/remove',
    (name: string) => ({ body: { name } }),
    whole<unknown>,
  ),
};
