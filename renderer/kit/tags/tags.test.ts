import { expect, test } from 'vitest';
import { fitTags } from './fit-tags.ts';
import { addTag, collectTagNames, hasTag, tagChoice, tagsItem, tagVocabulary } from './tags.ts';

const items = [{ tags: ['tour', 'Ferry'] }, { tags: ['ferry '] }, {}, { tags: ['Ferry', 'harbour'] }];

test('names are listed once, as first spelled and no longer than a tag may be', () => {
  expect(collectTagNames(['tour', ' Ferry', ''], ['ferry ', 'x'.repeat(30)])).toEqual([
    'Ferry',
    'tour',
    'x'.repeat(24),
  ]);
  expect(tagVocabulary(items)).toEqual(['Ferry', 'harbour', 'tour']);
});

test('an item takes a tag that it lacks, up to three', () => {
  expect(addTag(['Ferry'], 'FERRY')).toBe('known');
  expect(addTag(['a', 'b', 'c'], 'd')).toBe('full');
  expect(addTag(['a', 'b'], 'c')).toEqual(['a', 'b', 'c']);
  expect(hasTag({}, undefined)).toBe(true);
  expect(hasTag({ tags: ['Ferry'] }, 'ferry')).toBe(true);
  expect(hasTag({}, 'ferry')).toBe(false);
});

test('the menu ticks what every selected item has, and choosing that takes it away', () => {
  const vocabulary = ['Ferry', 'tour'];
  const selected = items.slice(0, 2);
  expect(tagsItem(vocabulary, selected)).toMatchObject({
    submenu: [
      { id: 'tag:0', label: 'Ferry', checked: false },
      { id: 'tag:1', label: 'tour', checked: false },
      { separator: true },
      { id: 'tag:new', label: 'New Tag…' },
    ],
  });
  expect(tagChoice('tag:0', vocabulary, items.slice(0, 1))).toEqual({ add: [], remove: ['Ferry'] });
  expect(tagChoice('tag:1', vocabulary, selected)).toEqual({ add: ['tour'], remove: [] });
  expect(tagChoice('tag:0', vocabulary, [])).toEqual({ add: ['Ferry'], remove: [] });
  expect(tagChoice('tag:new', vocabulary, selected)).toBe('new');
  for (const id of ['tag:2', 'tag:', 'tag:-1', 'open:tab'])
    expect(tagChoice(id, vocabulary, selected)).toBeUndefined();

  const many = Array.from({ length: 30 }, (_, place) => `${place}`);
  expect(tagsItem(many, [])).toMatchObject({ submenu: { length: 19 } });
  expect(tagsItem([], [])).toMatchObject({ submenu: [{ id: 'tag:new' }] });
});

/** A scope chip of 40, tags of 30 and a chip of 20 for the rest, with gaps of 6 between them. */
test.each([
  { room: 148, picked: -1, shown: [0, 1, 2] },
  { room: 147, picked: -1, shown: [0, 1] },
  { room: 138, picked: 2, shown: [0, 2] },
  { room: 148, picked: 2, shown: [0, 1, 2] },
  { room: 137, picked: 0, shown: [0] },
  { room: 102, picked: 2, shown: [2] },
  { room: 50, picked: -1, shown: [] },
  { room: 50, picked: 1, shown: [1] },
])('in $room pixels with tag $picked in force, $shown show', ({ room, picked, shown }) => {
  expect(fitTags({ room, scope: 40, tags: [30, 30, 30], more: 20, picked })).toEqual(shown);
});
