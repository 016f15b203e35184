/**
 * Reads JSON of many megabytes without holding up the event loop. What makes an answer large are the lists in its
 * top record, so those are read a stretch of entries at a time; the platform's parser does all the reading.
 */
import { turnOfOthers } from './turn-of-others.ts';

/** A few milliseconds of parsing. */
const STRETCH_BYTES = 256 * 1024;

const QUOTE = 0x22;
const COMMA = 0x2c;
const BACKSLASH = 0x5c;
const [LIST, LIST_END, RECORD, RECORD_END] = [0x5b, 0x5d, 0x7b, 0x7d];

export async function readLargeJson(response: Response, stretchBytes = STRETCH_BYTES) {
  const bytes = await bytesOf(response, stretchBytes);
  if (bytes.length <= stretchBytes || bytes[0] !== RECORD) return JSON.parse(new TextDecoder().decode(bytes));
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true });
  const text = (from: number, to?: number) => decoder.decode(bytes.subarray(from, to));

  // The record with each list's number in the place of its entries.
  let outline = '';
  let outlinedTo = 0;
  const lists: unknown[][] = [];
  for (let at = nextList(bytes, 1); at < bytes.length; at = nextList(bytes, at + 1)) {
    const entries: unknown[] = [];
    outline += `${text(outlinedTo, at)}[${lists.push(entries) - 1}`;
    do {
      await turnOfOthers();
      const from = at + 1;
      at = stretchEnd(bytes, from, stretchBytes);
      const stretch: unknown[] = JSON.parse(`[${text(from, at)}]`);
      const isBesideComma = bytes[from - 1] === COMMA || bytes[at] === COMMA;
      if (stretch.length === 0 && isBesideComma) throw new SyntaxError('A list in JSON lacks an entry.');
      for (const entry of stretch) entries.push(entry);
    } while (bytes[at] === COMMA);
    outlinedTo = at;
  }
  const record = JSON.parse(outline + text(outlinedTo));
  for (const [name, value] of Object.entries(record)) {
    if (Array.isArray(value)) record[name] = lists[value[0]];
  }
  return record;
}

/** Even putting the pieces together is too much for one go. */
async function bytesOf({ body }: Response, stretchBytes: number): Promise<Uint8Array> {
  const pieces: Uint8Array[] = [];
  for await (const piece of body ?? []) pieces.push(piece);
  const bytes = Buffer.allocUnsafeSlow(pieces.reduce((sum, { length }) => sum + length, 0));
  let at = 0;
  for (const piece of pieces) {
    if (at > stretchBytes) await turnOfOthers();
    bytes.set(piece, at);
    at += piece.length;
  }
  return bytes;
}

function nextList(bytes: Uint8Array, from: number): number {
  return firstOnLevel(bytes, from, (byte) => byte === LIST);
}

/** The end of the list, or the first comma between its entries that lies far enough on. */
function stretchEnd(bytes: Uint8Array, from: number, least: number): number {
  return firstOnLevel(bytes, from, (byte, at) => byte === LIST_END || (byte === COMMA && at - from >= least));
}

/** Passes over texts and over whatever is nested. Gives the length when nothing fits. */
function firstOnLevel(
  bytes: Uint8Array,
  from: number,
  fits: (byte: number | undefined, at: number) => boolean,
) {
  let depth = 0;
  for (let at = from; at < bytes.length; at += 1) {
    const byte = bytes[at];
    if (depth === 0 && fits(byte, at)) return at;
    if (byte === LIST || byte === RECORD) depth += 1;
    else if (byte === LIST_END || byte === RECORD_END) depth -= 1;
    else if (byte === QUOTE) {
      for (at += 1; at < bytes.length && bytes[at] !== QUOTE; at += 1) if (bytes[at] === BACKSLASH) at += 1;
    }
  }
  return bytes.length;
}
