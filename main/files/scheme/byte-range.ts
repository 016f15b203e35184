/** Both ends belong to it. */
export interface ByteRange {
  first: number;
  last: number;
}

/** A header that asks for anything but one range of bytes gets the whole file. */
export function parseRange(header: string, size: number): ByteRange | 'whole' | 'unsatisfiable' {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header.trim()) ?? [];
  if (!from && !to) return 'whole';
  const first = from ? Number(from) : Math.max(0, size - Number(to));
  const last = from && to ? Math.min(Number(to), size - 1) : size - 1;
  return first <= last ? { first, last } : 'unsatisfiable';
}
