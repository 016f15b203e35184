/*
 * Checks how questions asked in the same turn are gathered: `askGone` puts them into one map by
 * kind and id, cuts that into batches, and sifts the answer for each caller.
 */
import { expect, test } from 'vitest';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';
import { askGone } from './ask-gone.ts';

test('many pills ask together, in lists that the core takes, and each hears of its own item', async () => {
  const items = Array.from({ length: 250 }, (): ItemReference => ({ kind: 'todo', id: crypto.randomUUID() }));
  const asked: number[] = [];
  const library = {
    async gone(references: ItemReference[]) {
      asked.push(references.length);
      return references.slice(-1);
    },
  };
  // 260 pills ask about 250 items: the nine repeats share a key, and the hand-typed id is no UUID.
  // The last of each batch counts as gone.
  const pills: ItemReference[] = [...items, ...items.slice(0, 9), { kind: 'todo', id: 'typed by hand' }];
  const answers = await Promise.all(pills.map((pill) => askGone(library, [pill])));
  expect(asked).toEqual([200, 50]);
  expect(answers.flat()).toEqual([items[199], items[249]]);
});
