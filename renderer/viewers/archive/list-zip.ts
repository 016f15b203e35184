/*
 * Lists the entries of an archive with at most two range reads. The tail is read first and tells
 * where the directory is; only a directory that doesn't lie whole in that tail is fetched
 * separately. `readEntries` then walks it from entry to entry.
 */
import { findDirectory, NotAZip, readEntry, TAIL_SIZE, type ZipEntry } from './zip-format.ts';

const MAX_ENTRIES = 10_000;
const MAX_DIRECTORY_BYTES = 8 * 1024 * 1024;

export interface ZipListing {
  entries: readonly ZipEntry[];
  /** The archive holds more. */
  truncated: boolean;
}

/** Reads no more of an archive than its directory: `read` takes the value of a Range header. */
export async function listZip(read: (range: string) => Promise<Uint8Array>): Promise<ZipListing> {
  const tail = await read(`bytes=-${TAIL_SIZE}`);
  const { count, size, offset, end } = findDirectory(tail);
  // With the directory ending at 78 in the tail and 47 bytes long, it is the bytes from 31 up to
  // 78.
  if (size <= end) return readEntries(tail.subarray(end - size, end), count);
  // The end of a range is inclusive, hence the 1 taken off.
  const last = offset + Math.min(size, MAX_DIRECTORY_BYTES) - 1;
  return readEntries(await read(`bytes=${offset}-${last}`), count);
}

export function readEntries(directory: Uint8Array, count: number): ZipListing {
  const entries: ZipEntry[] = [];
  let at = 0;
  for (let number = 0; number < count; number++) {
    const read = readEntry(directory, at);
    // An unreadable first entry means that this is no directory; a later one is taken as the place
    // where the bytes were cut off.
    if (!read && number === 0) throw new NotAZip();
    if (!read) return { entries, truncated: true };
    at = read.next;
    if (isHidden(read.entry.name)) continue;
    // Checked only when a further visible entry turns up, so exactly 10,000 don't count as
    // truncated.
    if (entries.length === MAX_ENTRIES) return { entries, truncated: true };
    entries.push(read.entry);
  }
  return { entries, truncated: false };
}

/** What a Mac adds for itself. */
function isHidden(name: string): boolean {
  return name.startsWith('__MACOSX/') || name === '.DS_Store' || name.endsWith('/.DS_Store');
}
