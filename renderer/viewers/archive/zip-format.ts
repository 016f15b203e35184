/**
 * The directory of a zip archive, after the ZIP format of PKWARE's application note. Its numbers are little-endian.
 * The directory stands at the end of the file, and the record that ends it says where it begins.
 */
import { olderEncodingOf } from '../frame/text-of.ts';

export const END_SIGNATURE = 0x06054b50;
const END_RECORD_SIZE = 22;
const MAX_COMMENT_SIZE = 65_535;

const ZIP64_LOCATOR_SIGNATURE = 0x07064b50;
const ZIP64_LOCATOR_SIZE = 20;
const ZIP64_END_SIGNATURE = 0x06064b50;
const ZIP64_END_RECORD_SIZE = 56;
const ZIP64_EXTRA_ID = 0x0001;
/** A size that doesn't fit its field and stands in the extra one. */
const MAX_32 = 0xffffffff;

const ENTRY_SIGNATURE = 0x02014b50;
const ENTRY_HEADER_SIZE = 46;
const UTF8_NAME_FLAG = 0x0800;

/** So much of an archive's end surely holds the record that ends it. */
export const TAIL_SIZE = END_RECORD_SIZE + MAX_COMMENT_SIZE;

export interface ZipEntry {
  name: string;
  isDirectory: boolean;
  compressedSize: number;
  size: number;
  /** As an ISO time. */
  modified?: string;
}

export interface ZipDirectory {
  count: number;
  size: number;
  /** Where it begins in the archive. */
  offset: number;
  /** Where it ends in the tail. */
  end: number;
}

export class NotAZip extends Error {
  override message = 'Not a zip archive.';
}

export function viewOf(bytes: Uint8Array): DataView {
  return new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
}

/** Where an archive lists its files, by its last bytes, which may be all of them. */
export function findDirectory(tail: Uint8Array): ZipDirectory {
  const view = viewOf(tail);
  const end = findEndRecord(view);
  if (end === undefined) throw new NotAZip();
  const locator = end - ZIP64_LOCATOR_SIZE;
  if (locator < 0 || view.getUint32(locator, true) !== ZIP64_LOCATOR_SIGNATURE)
    return {
      count: view.getUint16(end + 10, true),
      size: view.getUint32(end + 12, true),
      offset: view.getUint32(end + 16, true),
      end,
    };
  const large = locator - ZIP64_END_RECORD_SIZE;
  if (large < 0 || view.getUint32(large, true) !== ZIP64_END_SIGNATURE) throw new NotAZip();
  return {
    count: longAt(view, large + 32),
    size: longAt(view, large + 40),
    offset: longAt(view, large + 48),
    end: large,
  };
}

/** The record is the last thing in the file, but for a comment of its own. */
export function findEndRecord(view: DataView): number | undefined {
  for (let at = view.byteLength - END_RECORD_SIZE; at >= 0; at--) {
    if (view.getUint32(at, true) !== END_SIGNATURE) continue;
    if (at + END_RECORD_SIZE + view.getUint16(at + 20, true) === view.byteLength) return at;
  }
  return undefined;
}

/** One entry, and where the next begins; nothing where none can be read. */
export function readEntry(directory: Uint8Array, at: number): { entry: ZipEntry; next: number } | undefined {
  const view = viewOf(directory);
  const nameStart = at + ENTRY_HEADER_SIZE;
  if (nameStart > view.byteLength || view.getUint32(at, true) !== ENTRY_SIGNATURE) return undefined;
  const field = (offset: number) => view.getUint16(at + offset, true);
  const extraStart = nameStart + field(28);
  const commentStart = extraStart + field(30);
  const next = commentStart + field(32);
  if (next > view.byteLength) return undefined;

  const name = nameOf(directory.subarray(nameStart, extraStart), (field(8) & UTF8_NAME_FLAG) !== 0);
  const sizes = { size: view.getUint32(at + 24, true), compressedSize: view.getUint32(at + 20, true) };
  const entry: ZipEntry = {
    name,
    isDirectory: name.endsWith('/'),
    ...wholeSizes(sizes, view, extraStart, commentStart),
    modified: dosDateTime(field(14), field(12)),
  };
  return { entry, next };
}

const utf8 = new TextDecoder();
const strictUtf8 = new TextDecoder('utf-8', { fatal: true });

/** Macs and the zip of Linux write UTF-8 without saying so. What could be read so was hardly meant otherwise. */
function nameOf(bytes: Uint8Array, isUtf8: boolean): string {
  if (isUtf8) return utf8.decode(bytes);
  try {
    return strictUtf8.decode(bytes);
  } catch {
    return new TextDecoder(olderEncodingOf(bytes) ?? 'latin1').decode(bytes);
  }
}

type Sizes = Pick<ZipEntry, 'size' | 'compressedSize'>;

/** The extra field holds only the sizes that are missing, in this order. */
function wholeSizes({ size, compressedSize }: Sizes, view: DataView, from: number, to: number): Sizes {
  if (size !== MAX_32 && compressedSize !== MAX_32) return { size, compressedSize };
  for (let at = from; at + 4 <= to; at += 4 + view.getUint16(at + 2, true)) {
    if (view.getUint16(at, true) !== ZIP64_EXTRA_ID) continue;
    let value = at + 4;
    const whole = (known: number) => {
      if (known !== MAX_32) return known;
      value += 8;
      return longAt(view, value - 8);
    };
    return { size: whole(size), compressedSize: whole(compressedSize) };
  }
  return { size, compressedSize };
}

function longAt(view: DataView, at: number): number {
  return Number(view.getBigUint64(at, true));
}

/** A time of the archive's format: of wherever it was made, to two seconds. */
function dosDateTime(date: number, time: number): string | undefined {
  const month = (date >> 5) & 15;
  const day = date & 31;
  if (month < 1 || month > 12 || day === 0) return undefined;
  const local = new Date(1980 + (date >> 9), month - 1, day, time >> 11, (time >> 5) & 63, (time & 31) * 2);
  return local.toISOString();
}
