import type { WriteResult } from '../../../main/library/records/write-result.ts';

/** The core refused a write. Screens say why by its code. */
export class WriteRefused extends Error {
  constructor(readonly code: string) {
    super(code);
  }
}

/** Makes a refusal the failure that an optimistic change takes back. */
export async function taken<Value>(result: Promise<WriteResult<Value>>): Promise<Value> {
  const written = await result;
  if (!written.ok) throw new WriteRefused(written.code);
  return written.value;
}

/** The list with the item in its old place, or before all others when it is new. */
export function replaceById<Item extends { id: string }>(list: readonly Item[], item: Item): Item[] {
  const known = list.some(({ id }) => id === item.id);
  return known ? list.map((each) => (each.id === item.id ? item : each)) : [item, ...list];
}
