/**
 * Cuts a list into consecutive slices; five entries by two give 2, 2 and 1.
 */
export function inBatches<Entry>(list: readonly Entry[], size: number): Entry[][] {
  const batches: Entry[][] = [];
  for (let start = 0; start < list.length; start += size) batches.push(list.slice(start, start + size));
  return batches;
}
