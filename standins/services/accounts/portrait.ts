import { encodePng } from '../../png.ts';

const SIZE = 96;
/** Samples for each pixel and direction, so that edges come out smooth. */
const SAMPLES = 2;

type Colour = readonly [red: number, green: number, blue: number];

const HAIR: Colour = [62, 44, 65];
const SKIN: Colour = [250, 222, 201];
const COAT: Colour = [82, 96, 160];

/** A drawn portrait as a small PNG, so that an account has a picture without a file that someone must keep. */
export function portrait(): Buffer {
  const pixels = Array.from({ length: SIZE ** 2 }, (_, pixel) => [
    ...pixelAt(pixel % SIZE, Math.floor(pixel / SIZE)),
    255,
  ]);
  return encodePng({ width: SIZE, height: SIZE, data: Uint8Array.from(pixels.flat()) });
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
