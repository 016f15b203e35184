/*
 * Turns the answer of `askGone` into a test for a single item, asked through `useAsync` under a
 * key made of all the references.
 */
import { useMemo } from 'react';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';
import type { ChangeKind } from '../../../main/library/library-change.ts';
import { useApi } from '../api.tsx';
import { useAsync } from '../data/use-cached.ts';
import { askGone, keyOf } from './ask-gone.ts';

const WHERE_ITEMS_GO: readonly ChangeKind[] = ['todos', 'sessions', 'files'];
const NOTHING: readonly never[] = [];

/** Tells of each item whether it was deleted. Until the library answers, none was. */
export function useGone(references: readonly ItemReference[]): (reference: ItemReference) => boolean {
  const { library } = useApi();
  const { data = NOTHING } = useAsync<readonly ItemReference[]>(
    async () => (references.length > 0 ? askGone(library, references) : NOTHING),
    `gone:${references.map(keyOf).join(',')}`,
    references.length > 0 ? WHERE_ITEMS_GO : NOTHING,
  );
  // Compared as a string, so a new array with the same items keeps the same function. An empty
  // answer gives a set holding only '', which no key equals, since each has a colon.
  const keys = data.map(keyOf).join('\n');
  return useMemo(() => {
    const gone = new Set(keys.split('\n'));
    return (reference) => gone.has(keyOf(reference));
  }, [keys]);
}
