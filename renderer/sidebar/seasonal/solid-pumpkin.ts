/** The small solid pumpkin, in a box of 16 by 16: the badge draws it as a picture, the splash as it lands. */
import type { PumpkinColors } from './pumpkin-colors.ts';

export const BODY_CENTER = { x: 8, y: 9.65 };
export const BODY_WIDTH = 13.4;

export const LOBES = [
  { x: 4.9, y: 9.7, rx: 3.6, ry: 4.4 },
  { x: 11.1, y: 9.7, rx: 3.6, ry: 4.4 },
];
export const BODY = { x: 8, y: 9.6, rx: 3.9, ry: 4.8 };
export const STEM = 'M7.4 5.2C7.4 4 7.7 3 8.6 2.4';
export const STEM_WIDTH = 1.4;
export const LEAF = 'M8.5 4.2C9.4 2.9 10.9 2.6 12.3 3C11.6 4.3 10.1 4.8 8.5 4.2Z';

export function drawSolid(surface: CanvasRenderingContext2D, colors: PumpkinColors) {
  const fill = (color: string, { x, y, rx, ry }: typeof BODY) => {
    surface.fillStyle = color;
    surface.beginPath();
    surface.ellipse(x, y, rx, ry, 0, 0, 2 * Math.PI);
    surface.fill();
  };
  for (const lobe of LOBES) fill(colors.lobe, lobe);
  fill(colors.body, BODY);
  surface.strokeStyle = colors.stem;
  surface.lineWidth = STEM_WIDTH;
  surface.lineCap = 'round';
  surface.stroke(new Path2D(STEM));
  surface.fillStyle = colors.leaf;
  surface.fill(new Path2D(LEAF));
}
