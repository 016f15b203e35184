/** Tags and pins of sessions and files. An item takes a few tags; what has no room is told. */
import type { ItemTags, TaggedKind } from '../../../../main/account/back-end/tags.ts';
import { textsOf } from '../../../../main/base/values/stored-values.ts';
import { MAX_TAGS_PER_ITEM } from '../../../../main/library/records/tags.ts';
import type { Asked, Routes } from '../call.ts';
import { pulledPage } from '../rows.ts';
import { changeTodo } from './todos.ts';

const PAGE = 100;

export const tagsRoutes = {
  'GET /sessions/item-tags/sync': (call) => {
    // A session and a file could have the same id, so the place of a row is made of its kind and
    // its id.
    const { page, mark, nextCursor } = pulledPage(call, call.account.tags, {
      placeOf: ({ kind, id, updatedAt }) => ({ time: updatedAt, id: `${kind}:${id}` }),
      since: call.query.since,
      cursor: call.query.cursor,
      limit: PAGE,
    });
    return { items: page, nextCursor, highWaterMark: mark };
  },

  'POST /sessions/item-tags/apply': (call) => {
    const { kind, ids, add = [], remove = [] } = call.body;
    // Ids whose tags did not all fit. They are still changed, with as many tags as there is room
    // for.
    const overflowed: string[] = [];
    const items = ids.map((id) => {
      // Removing comes before adding, so a tag named in both lists ends up on the item.
      const kept = tagsOf(call, kind, id).tags.filter((tag) => !remove.includes(tag));
      const wanted = [...new Set([...kept, ...add])];
      if (wanted.length > MAX_TAGS_PER_ITEM) overflowed.push(id);
      // Kept tags stand first, so the cut falls on the newest. If the limit were 3, an item with a
      // and b that is given c and d would keep a, b and c, and its id would be reported.
      return changeTags(call, kind, id, { tags: wanted.slice(0, MAX_TAGS_PER_ITEM) });
    });
    return { items, overflowed };
  },

  'POST /sessions/item-tags/pin': (call) => {
    const { kind, ids, pinned } = call.body;
    // Locked items are left as they are and named in the answer; the rest are still pinned or
    // unpinned.
    const skipped = ids.filter((id) => call.account.locked.includes(id));
    const items = ids
      .filter((id) => !skipped.includes(id))
      .map((id) => changeTags(call, kind, id, { pinnedAt: pinned ? call.stamp() : null }));
    return { items, skipped };
  },

  'POST /sessions/item-tags/remove': (call) => {
    const { kind, name } = call.body;
    // The filter makes a list of its own, so changeTags can replace the account's list while the
    // items are gone through.
    const tagged = call.account.tags.filter((item) => item.kind === kind && item.tags.some(isTag(name)));
    return { items: tagged.map(({ id, tags }) => changeTags(call, kind, id, { tags: without(tags, name) })) };
  },

  'POST /sessions/inbox-items/tags/remove': (call) => {
    // To-dos keep their tags in their payload, not in the account's tag rows. Only those that have
    // the tag are changed and stamped.
    for (const { id, payload } of call.account.todos) {
      const tags = textsOf(payload.tags);
      if (tags.some(isTag(call.body.name))) {
        changeTodo(call, id, { payload: { ...payload, tags: without(tags, call.body.name) } });
      }
    }
  },
} satisfies Partial<Routes>;

function tagsOf({ account }: Asked, kind: TaggedKind, id: string): ItemTags {
  const known = account.tags.find((item) => item.kind === kind && item.id === id);
  // An item without tags gets an empty row, which is not stored until changeTags writes it.
  return known ?? { kind, id, tags: [], updatedAt: '' };
}

function changeTags(asked: Asked, kind: TaggedKind, id: string, changes: Partial<ItemTags>): ItemTags {
  const held = tagsOf(asked, kind, id);
  const item = { ...held, ...changes, updatedAt: asked.stamp() };
  // The old row is found by identity, which works because tagsOf returns the stored object itself.
  // A row made on the spot matches nothing and is simply added. The changed item goes to the end.
  asked.account.tags = [...asked.account.tags.filter((other) => other !== held), item];
  return item;
}

/** Tags are the same whatever the case of their letters. */
function isTag(name: string): (tag: string) => boolean {
  return (tag) => tag.toLowerCase() === name.toLowerCase();
}

/**
 * The tags that stay keep their order and spelling.
 */
function without(tags: readonly string[], name: string): string[] {
  return tags.filter((tag) => !isTag(name)(tag));
}
