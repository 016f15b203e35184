/*
 * Looks up the names of all given references in one asynchronous batch and returns a function that
 * reads them synchronously while drawing. Lookup and reading meet on `keyOf`, and a reference
 * without a loaded name gets its caption.
 */
import { useMemo } from 'react';
import type { ItemReference } from '../../../main/conversation/message/item-reference.ts';
import { useApi } from '../api.tsx';
import { useAsync } from '../data/use-cached.ts';
import { keyOf } from '../references/ask-gone.ts';
import { referenceCaption } from '../references/captions.ts';
import { referenceNamer } from '../references/reference-names.ts';

type NamesByKey = readonly (readonly [key: string, name: string])[];

/**
 * One shared array keeps `data` identical between renders until names load, so the `useMemo` below
 * keeps returning the same function.
 */
const NO_NAMES: NamesByKey = [];

/** Names each item, by its kind until the library answers. */
export function useReferenceNames(
  references: readonly ItemReference[],
): (reference: ItemReference) => string {
  const api = useApi();
  const { data = NO_NAMES } = useAsync<NamesByKey>(
    async () => {
      if (references.length === 0) return NO_NAMES;
      const nameOf = referenceNamer(api);
      return Promise.all(
        references.map(async (reference) => [keyOf(reference), await nameOf(reference)] as const),
      );
    },
    `reference-names:${references.map(keyOf).join(',')}`,
  );
  return useMemo(() => {
    const names = new Map(data);
    return (reference) => names.get(keyOf(reference)) ?? referenceCaption(reference);
  }, [data]);
}
