import { encodePng } from '../../../png.ts';

interface MapFrame {
  width: number;
  isDark: boolean;
  /** How many places are marked. */
  pins: number;
}

type Colour = readonly [red: number, green: number, blue: number];

const LIGHT = { ground: [240, 237, 230], street: [255, 255, 255], water: [178, 210, 232] } as const;
const DARK = { ground: [38, 41, 48], street: [62, 66, 76], water: [30, 52, 74] } as const;
const PIN: Colour = [220, 68, 55];

/** A made-up quarter of a town: streets in a grid, a river across them, and a dot for each place. */
export function drawMap({ width, isDark, pins }: MapFrame): Buffer {
  const height = Math.round(width / 2);
  const colours = isDark ? DARK : LIGHT;
  const block = Math.max(24, Math.round(width / 9));
  const street = Math.max(2, Math.round(block / 9));

  function colourAt(x: number, y: number): Colour {
    for (let pin = 0; pin < pins; pin += 1) {
      const [pinX, pinY] = [(width * (pin + 1)) / (pins + 1), height * (0.35 + 0.15 * (pin % 3))];
      if ((x - pinX) ** 2 + (y - pinY) ** 2 < (block / 5) ** 2) return PIN;
    }
    if (x % block < street || (y + x / 6) % block < street) return colours.street;
    const river = height * 0.8 + Math.sin(x / block) * block * 0.3;
    return Math.abs(y - river) < block / 3 ? colours.water : colours.ground;
  }

  const data = new Uint8Array(width * height * 4);
  for (let pixel = 0; pixel < width * height; pixel += 1) {
    data.set([...colourAt(pixel % width, Math.floor(pixel / width)), 255], pixel * 4);
  }
  return encodePng({ width, height, data });
}
