/**
 * What an archive really holds. Documents and sheets are archives, and a small one can unpack to more than the
 * computer has: whoever parses them asks here first. What the archive says of its sizes isn't believed.
 */
import {
  END_SIGNATURE,
  findDirectory,
  findEndRecord,
  NotAZip,
  readEntry,
  viewOf,
  type ZipDirectory,
} from './zip-format.ts';

const LOCAL_SIGNATURE = 0x04034b50;
const LOCAL_HEADER_SIZE = 30;
const STORED = 0;
const DEFLATED = 8;
const CHUNK = 64 * 1024;

export class TooLarge extends Error {}

interface PackedFile {
  name: string;
  data: Uint8Array<ArrayBuffer>;
  isDeflated: boolean;
}

export interface UnpackedFile {
  name: string;
  size: number;
}

/**
 * Whether bytes are an archive, by the first ones, as parsers tell it: other records than that of a file may come
 * first.
 */
export function isZip([first, second, third = 9, fourth = 9]: Uint8Array): boolean {
  return first === 0x50 && second === 0x4b && third < 9 && fourth < 9;
}

/** Unpacks everything to see how much it is, and stops where it is more than `most`. */
export async function unpackedFiles(
  archive: Uint8Array<ArrayBuffer>,
  most: number,
  look?: (piece: Uint8Array) => void,
): Promise<UnpackedFile[]> {
  const files: UnpackedFile[] = [];
  let left = most;
  for (const file of packedFiles(archive)) {
    let size = 0;
    for await (const piece of unpacked(file)) {
      size += piece.length;
      if (size > left) throw new TooLarge();
      look?.(piece);
    }
    left -= size;
    files.push({ name: file.name, size });
  }
  return files;
}

export async function unpackedText(archive: Uint8Array<ArrayBuffer>, name: string): Promise<string> {
  const decoder = new TextDecoder();
  let text = '';
  for (const file of packedFiles(archive)) {
    if (file.name !== name) continue;
    for await (const piece of unpacked(file)) text += decoder.decode(piece, { stream: true });
  }
  return text;
}

/** An archive that can be read in two ways is refused: whoever parses it may read the other. */
function* packedFiles(archive: Uint8Array<ArrayBuffer>): Generator<PackedFile> {
  const view = viewOf(archive);
  const found = findDirectory(archive);
  const { size, offset, end } = found;
  if (offset + size !== end || !isPlain(view, found)) throw new NotAZip();
  const directory = archive.subarray(offset, end);
  for (let at = 0; at < size; ) {
    const read = readEntry(directory, at);
    const header = viewOf(directory).getUint32(at + 42, true);
    if (!read || header + LOCAL_HEADER_SIZE > offset) throw new NotAZip();
    const method = viewOf(directory).getUint16(at + 10, true);
    const isSame =
      view.getUint32(header, true) === LOCAL_SIGNATURE && view.getUint16(header + 8, true) === method;
    if (!isSame || (method !== STORED && method !== DEFLATED)) throw new NotAZip();
    const start =
      header + LOCAL_HEADER_SIZE + view.getUint16(header + 26, true) + view.getUint16(header + 28, true);
    const { name, compressedSize } = read.entry;
    yield { name, data: archive.subarray(start, start + compressedSize), isDeflated: method === DEFLATED };
    at = read.next;
  }
}

/**
 * Some parsers take the last record that looks like the end of an archive, even one inside a comment, and only some
 * read the record for large archives: the plain one must be the last, and say the same.
 */
function isPlain(view: DataView, { count, size, offset }: ZipDirectory): boolean {
  let last = view.byteLength - 4;
  while (last > 0 && view.getUint32(last, true) !== END_SIGNATURE) last--;
  if (last !== findEndRecord(view)) return false;
  const counts = [4, 6, 8, 10].map((field) => view.getUint16(last + field, true));
  const places = [12, 16].map((field) => view.getUint32(last + field, true));
  return String([...counts, ...places]) === String([0, 0, count, count, size, offset]);
}

async function* unpacked({ data, isDeflated }: PackedFile): AsyncGenerator<Uint8Array> {
  if (!isDeflated) return yield data;
  let at = 0;
  const packed = new ReadableStream<Uint8Array<ArrayBuffer>>({
    pull(stream) {
      if (at >= data.length) return stream.close();
      stream.enqueue(data.subarray(at, at + CHUNK));
      at += CHUNK;
    },
  });
  // It fails where the data goes on or ends too soon: then the size in the directory was a lie.
  const reader = packed.pipeThrough(new DecompressionStream('deflate-raw')).getReader();
  try {
    for (let next = await reader.read(); !next.done; next = await reader.read()) yield next.value;
  } finally {
    await reader.cancel().catch(() => {});
  }
}
