/** The value, or the end of the range that it lies beyond. Of a range that ends before it begins, the least. */
export function within(least: number, value: number, most: number): number {
  return Math.max(least, Math.min(most, value));
}
