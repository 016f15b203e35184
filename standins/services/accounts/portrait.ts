import { crc32, deflateSync } from 'node:zlib';

const SIZE = 96;
/** Samples for each pixel and direction, so that edges come out smooth. */
const SAMPLES = 2;

type Colour = readonly [red: number, green: number, blue: number];

const HAIR: Colour = [62, 44, 65];
const SKIN: Colour = [250, 222, 201];
const COAT: Colour = [82, 96, 160];

/** A drawn portrait as a small PNG, so that an account has a picture without a file that someone must keep. */
export function portrait(): Buffer {
  const rows = Array.from({ length: SIZE }, (_, y) => {
    const pixels = Array.from({ length: SIZE }, (_, x) => pixelAt(x, y));
    return [0, ...pixels.flat()];
  });
  return png(Buffer.from(rows.flat()));
}

function pixelAt(x: number, y: number): number[] {
  const samples = Array.from({ length: SAMPLES ** 2 }, (_, sample) =>
    colourAt(
      (x + ((sample % SAMPLES) + 0.5) / SAMPLES) / SIZE,
      (y + (Math.floor(sample / SAMPLES) + 0.5) / SAMPLES) / SIZE,
    ),
  );
  const mean = (channel: 0 | 1 | 2) =>
    samples.reduce((sum, colour) => sum + colour[channel], 0) / samples.length;
  return [mean(0), mean(1), mean(2)];
}

/** The colour at a point of the picture, which is 1 wide and 1 high. What lies in front is asked first. */
function colourAt(x: number, y: number): Colour {
  const isIn = (centreY: number, width: number, height: number) =>
    ((x - 0.5) / width) ** 2 + ((y - centreY) / height) ** 2 < 1;

  if (isIn(0.29, 0.17, 0.1)) return HAIR;
  if (isIn(0.43, 0.155, 0.19) || isIn(0.63, 0.07, 0.12)) return SKIN;
  if (isIn(1.05, 0.38, 0.35)) return COAT;
  if (isIn(0.42, 0.22, 0.24) || (Math.abs(x - 0.5) < 0.22 && y > 0.42)) return HAIR;
  return [255 - 26 * y, 205 - 53 * y, 178 - 23 * y];
}

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);

function png(pixels: Buffer): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(SIZE, 0);
  header.writeUInt32BE(SIZE, 4);
  // Eight bits for each of red, green and blue.
  header.set([8, 2], 8);
  return Buffer.concat([
    SIGNATURE,
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(pixels)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

function chunk(type: string, content: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type), content]);
  const [length, checksum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(content.length);
  checksum.writeUInt32BE(crc32(body));
  return Buffer.concat([length, body, checksum]);
}
