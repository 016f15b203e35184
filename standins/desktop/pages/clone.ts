/**
 * What may cross between core and pages: records, lists, dates and raw bytes, as Electron copies them. Nearly
 * everything goes as JSON. Where JSON has no word for a value a mark stands in its place, and bytes follow the
 * text in the same frame as they are.
 */
export type Frame = string | Uint8Array<ArrayBuffer>;

const MARK = '\u0001';
/**
 * JSON escapes control characters, so this is how the mark looks in the text: a backslash, `u` and
 * four digits, without the quotes that `slice` cuts off.
 */
const WRITTEN_MARK = JSON.stringify(MARK).slice(1, -1);
/**
 * The names serve as the kind in a mark, by which `meant` finds the constructor again.
 */
const BYTES = { ArrayBuffer, Uint8Array, Int16Array, Float32Array };

/**
 * The `length` of a block counts bytes, not elements: an Int16Array of two numbers has 4.
 */
type Marked =
  | { [MARK]: 'undefined' }
  | { [MARK]: 'number'; text: string }
  | { [MARK]: 'date'; time: number }
  | { [MARK]: keyof typeof BYTES; length: number };

export function toFrame(message: unknown[]): Frame {
  if (isJson(message)) return JSON.stringify(message);
  const blocks: Uint8Array[] = [];
  const text = JSON.stringify(mark(message, blocks));
  // Marks alone need no bytes, so the frame remains text.
  if (blocks.length === 0) return text;
  const written = new TextEncoder().encode(text);
  // Four bytes give the length of the text, then come the text and the blocks in the order `mark`
  // met them. The length is that of the encoded text, where "ï" counts as 2.
  return joined([new Uint8Array(Uint32Array.of(written.length).buffer), written, ...blocks]);
}

export function fromFrame(frame: Frame): unknown[] {
  let at = 0;
  // Each call moves on through the frame, so whoever takes must do so in the order of writing.
  // `slice` copies, which gives each block a buffer of its own that starts at its first byte.
  const take = (length: number) => {
    at += length;
    return typeof frame === 'string' ? new Uint8Array() : frame.slice(at - length, at);
  };
  // The inner `take` reads the four bytes of the length first, and the outer one then reads the
  // text.
  const text = typeof frame === 'string' ? frame : new TextDecoder().decode(take(lengthIn(take(4))));
  const message: unknown[] = JSON.parse(text);
  // The mark may also occur inside an ordinary string. That costs a needless walk but changes
  // nothing, as `unmark` looks for it among keys only.
  return text.includes(WRITTEN_MARK) ? message.map((each) => unmark(each, take)) : message;
}

function lengthIn({ buffer }: Uint8Array<ArrayBuffer>): number {
  return new Uint32Array(buffer)[0] ?? 0;
}

/** Asked first, since a large answer is almost always plain and then needs no copy. */
function isJson(value: unknown): boolean {
  if (typeof value === 'number') return Number.isFinite(value);
  if (typeof value !== 'object') return typeof value === 'string' || typeof value === 'boolean';
  if (value === null) return true;
  if (Array.isArray(value)) return value.every(isJson);
  if (!isRecord(value)) return false;
  // Stops at the first value that isn't plain, and builds no list of entries on the way.
  for (const key in value) if (!isJson(value[key])) return false;
  return true;
}

function isRecord(value: object): value is Record<string, unknown> {
  const prototype = Object.getPrototypeOf(value);
  // True for objects without a prototype and for those directly below `Object.prototype`, even
  // that of another realm. Dates, byte arrays and instances of classes fail and are left to
  // `mark`.
  return prototype === null || Object.getPrototypeOf(prototype) === null;
}

function mark(value: unknown, blocks: Uint8Array[]): unknown {
  if (value === undefined) return { [MARK]: 'undefined' } satisfies Marked;
  if (typeof value === 'function' || typeof value === 'symbol') return refuse();
  if (typeof value === 'number' && !Number.isFinite(value)) {
    // `Number` reads these words back: "NaN", "Infinity" and "-Infinity".
    return { [MARK]: 'number', text: String(value) } satisfies Marked;
  }
  if (typeof value !== 'object' || value === null) return value;
  // Dates, lists and bytes have to be met before the test on `[object Object]` below, which would
  // refuse them.
  if (value instanceof Date) return { [MARK]: 'date', time: value.getTime() } satisfies Marked;
  // Unlike `map`, `Array.from` visits the gaps of a sparse list too, and they arrive as undefined.
  if (Array.isArray(value)) return Array.from(value, (each) => mark(each, blocks));
  for (const [kind, Kind] of Object.entries(BYTES)) {
    if (!(value instanceof Kind)) continue;
    // A view over part of a larger buffer gives only its own part. Nothing is copied until
    // `joined`.
    const block = value instanceof ArrayBuffer ? new Uint8Array(value) : bytesOf(value);
    blocks.push(block);
    return { [MARK]: kind, length: block.length };
  }
  // Things of the platform, such as a file or an element, can't be copied. Nothing here sends sets or maps.
  if (Object.prototype.toString.call(value) !== '[object Object]') refuse();
  // An instance of a class arrives as a plain record of its own enumerable members.
  return Object.fromEntries(Object.entries(value).map(([key, each]) => [key, mark(each, blocks)]));
}

function refuse(): never {
  throw new Error('An object could not be cloned.');
}

function bytesOf({ buffer, byteOffset, byteLength }: ArrayBufferView): Uint8Array {
  return new Uint8Array(buffer, byteOffset, byteLength);
}

/**
 * Walks in the same order as `mark`, because `take` hands out the blocks one after another and the
 * marks hold no position.
 */
function unmark(value: unknown, take: (length: number) => Uint8Array<ArrayBuffer>): unknown {
  if (Array.isArray(value)) return value.map((each) => unmark(each, take));
  if (typeof value !== 'object' || value === null) return value;
  if (isMarked(value)) return meant(value, take);
  return Object.fromEntries(Object.entries(value).map(([key, each]) => [key, unmark(each, take)]));
}

function isMarked(value: object): value is Marked {
  return MARK in value;
}

function meant(marked: Marked, take: (length: number) => Uint8Array<ArrayBuffer>): unknown {
  if (marked[MARK] === 'undefined') return undefined;
  if (marked[MARK] === 'number') return Number(marked.text);
  if (marked[MARK] === 'date') return new Date(marked.time);
  const { buffer } = take(marked.length);
  // The buffer holds exactly this block, so the array spans all of it: 4 bytes become an
  // Int16Array of two.
  return marked[MARK] === 'ArrayBuffer' ? buffer : new BYTES[marked[MARK]](buffer);
}

function joined(blocks: Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(blocks.reduce((sum, block) => sum + block.length, 0));
  let at = 0;
  for (const block of blocks) {
    whole.set(block, at);
    at += block.length;
  }
  return whole;
}
