/*
 * Paints a small town picture pixel by pixel and hands the bytes to the PNG encoder. Each colour
 * follows from the pixel's position, the size and the theme alone, so the same request gives the
 * same picture.
 */
import { encodePng } from '../../../png.ts';

interface MapFrame {
  width: number;
  isDark: boolean;
}

type Colour = readonly [red: number, green: number, blue: number];

const LIGHT = {
  ground: [240, 237, 230],
  street: [255, 255, 255],
  park: [210, 228, 200],
  water: [178, 210, 232],
} as const;
const DARK = { ground: [38, 41, 48], street: [62, 66, 76], park: [38, 56, 46], water: [30, 52, 74] } as const;

/** Pixels to a point. */
const DENSITY = 2;

/** A made-up quarter of a town: streets in a grid, a park, and the water's edge. The page marks the places. */
export function drawMap({ width: points, isDark }: MapFrame): Buffer {
  const width = points * DENSITY;
  const height = Math.round(width * 0.4);
  const colours = isDark ? DARK : LIGHT;
  // A width of 300 points gives 600 pixels, blocks of 67 and streets of 6.
  const block = Math.max(24, Math.round(width / 9));
  const street = Math.max(2, Math.round(block / 12));

  function colourAt(x: number, y: number): Colour {
    // Tested first, so water covers streets and park; its edge climbs towards the right.
    if (y > height * 0.95 - x / 14 + Math.sin(x / block / 2) * block * 0.12) return colours.water;
    // Adding a sixth of the other axis tilts the grid, and neither sum falls below zero.
    const [east, south] = [x + (height - y) / 6, y + x / 6];
    if (east % block < street || south % block < street) return colours.street;
    const isPark = Math.floor(east / block) % 7 === 2 && Math.floor(south / block) === 1;
    return isPark ? colours.park : colours.ground;
  }

  // The colours have three parts, so the 255 filled in here stays as each pixel's opaque alpha.
  const data = new Uint8Array(width * height * 4).fill(255);
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    data.set(colourAt(pixel % width, Math.floor(pixel / width)), pixel * 4);
  }
  return encodePng({ width, height, data });
}
