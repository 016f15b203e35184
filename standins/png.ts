/** Pictures as PNG files: what drawing programs and this application write, eight bits a channel. */
import { crc32, deflateSync, inflateSync } from 'node:zlib';

/** Four bytes a pixel: red, green, blue and alpha. */
export interface Pixels {
  width: number;
  height: number;
  /**
   * Rows run from top to bottom without padding, so the pixel at column x of row y begins at (y *
   * width + x) * 4.
   */
  data: Uint8Array;
}

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);

/** Channels in the file by its colour type. */
const CHANNELS: Record<number, number> = { 0: 1, 2: 3, 3: 1, 4: 2, 6: 4 };
const PALETTE = 3;

/**
 * Nothing for bytes that are no such picture. Its pixels are only read when somebody looks at them: the
 * application's own icon is large, and most starts never show it.
 */
export function decodePng(file: Buffer): Pixels | undefined {
  if (!file.subarray(0, 8).equals(SIGNATURE)) return undefined;
  const chunks = chunksOf(file);
  const header = chunks.find(({ type }) => type === 'IHDR')?.data;
  // Byte 8 is the bit depth and byte 12 the interlace method. The reader below takes one byte a
  // sample and rows in plain order, so other depths and interlaced files are refused, as is a file
  // without this chunk.
  if (header?.[8] !== 8 || header[12] !== 0) return undefined;
  const [width, height, colours] = [header.readUInt32BE(0), header.readUInt32BE(4), header[9] ?? 0];
  let data: Uint8Array | undefined;
  return {
    width,
    height,
    get data() {
      // The first look unpacks and keeps the pixels. Damaged compressed data therefore throws
      // here, at the reader of the property, and not in decodePng.
      data ??= readPixels(chunks, width, height, colours);
      return data;
    },
  };
}

function readPixels(chunks: Chunk[], width: number, height: number, colours: number): Uint8Array {
  // The IDAT chunks are slices of one zlib stream, so they have to be joined in file order before
  // they are inflated.
  const packed = Buffer.concat(chunks.filter(({ type }) => type === 'IDAT').map(({ data }) => data));
  const channels = CHANNELS[colours] ?? 4;
  const samples = unfilter(inflateSync(packed), width * channels, height, channels);
  const palette = chunks.find(({ type }) => type === 'PLTE')?.data ?? Buffer.alloc(0);
  const alphas = chunks.find(({ type }) => type === 'tRNS')?.data ?? Buffer.alloc(0);

  const pixels = new Uint8Array(width * height * 4);
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    const sample = samples.subarray(pixel * channels, (pixel + 1) * channels);
    // Grey without alpha has a single sample, so the second falls back to 255, which is opaque.
    const [first = 0, second = 255] = sample;
    if (colours === PALETTE) {
      pixels.set(palette.subarray(first * 3, first * 3 + 3), pixel * 4);
      // The list of alphas may be shorter than the palette; the colours past its end are opaque.
      pixels[pixel * 4 + 3] = alphas[first] ?? 255;
    } else {
      // Three or four channels are copied as they are, while grey is repeated: the samples 90 and
      // 128 become 90, 90, 90, 128.
      pixels.set(channels > 2 ? sample : [first, first, first, second], pixel * 4);
      if (channels === 3) pixels[pixel * 4 + 3] = 255;
    }
  }
  return pixels;
}

export function encodePng({ width, height, data }: Pixels): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  // Eight bits a channel and colour type 6, which has alpha. The three bytes after them stay zero:
  // the standard compression and filtering, and no interlacing.
  header.set([8, 6], 8);
  const rows = Buffer.alloc((width * 4 + 1) * height);
  for (let row = 0; row < height; row += 1) {
    // The extra byte before each row names its filter and stays 0, for none. At a width of 2, rows
    // begin at 0, 9 and 18, and their pixels one byte later.
    rows.set(data.subarray(row * width * 4, (row + 1) * width * 4), row * (width * 4 + 1) + 1);
  }
  return Buffer.concat([
    SIGNATURE,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

interface Chunk {
  type: string;
  data: Buffer;
}

function chunksOf(file: Buffer): Chunk[] {
  const chunks: Chunk[] = [];
  for (let at = 8; at + 12 <= file.length; ) {
    const length = file.readUInt32BE(at);
    const type = file.toString('latin1', at + 4, at + 8);
    chunks.push({ type, data: file.subarray(at + 8, at + 8 + length) });
    // The 12 bytes are the length, the type and the checksum, four each; the length field counts
    // the data alone.
    at += length + 12;
  }
  return chunks;
}

function chunk(type: string, data: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  // The checksum covers the type and the data, but not the length.
  sum.writeUInt32BE(crc32(named));
  return Buffer.concat([length, named, sum]);
}

/** Each row is written as differences from its neighbours, in one of five ways that it names first. */
function unfilter(rows: Buffer, rowBytes: number, height: number, pixelBytes: number): Uint8Array {
  // Sums have to wrap at 256, which this array does by itself: 200 + 100 is stored as 44.
  const samples = new Uint8Array(rowBytes * height);
  for (let row = 0; row < height; row += 1) {
    const filter = rows[row * (rowBytes + 1)] ?? 0;
    for (let column = 0; column < rowBytes; column += 1) {
      const at = row * rowBytes + column;
      // Neighbours are whole pixels away, so that red is compared with red. Those outside the
      // picture count as 0.
      const left = column >= pixelBytes ? (samples[at - pixelBytes] ?? 0) : 0;
      const above = row > 0 ? (samples[at - rowBytes] ?? 0) : 0;
      const corner = row > 0 && column >= pixelBytes ? (samples[at - rowBytes - pixelBytes] ?? 0) : 0;
      // The place in this list is the filter's number in the file, so the order must stay.
      const expected = [0, left, above, (left + above) >> 1, nearest(left, above, corner)][filter] ?? 0;
      samples[at] = (rows[row * (rowBytes + 1) + 1 + column] ?? 0) + expected;
    }
  }
  return samples;
}

function nearest(left: number, above: number, corner: number): number {
  // With left 100, above 120 and corner 90 the guess is 130. The distances are 30, 10 and 40, so
  // above is taken. Ties go to left first and then to above, as the format demands; another order
  // would spoil the pixels that follow.
  const guess = left + above - corner;
  const [toLeft, toAbove, toCorner] = [left, above, corner].map((each) => Math.abs(guess - each));
  if (toLeft === undefined || toAbove === undefined || toCorner === undefined) return 0;
  if (toLeft <= toAbove && toLeft <= toCorner) return left;
  return toAbove <= toCorner ? above : corner;
}
