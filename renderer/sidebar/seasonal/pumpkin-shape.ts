/** A pumpkin in space, as points. Up is negative, and a larger depth is farther away. */
export interface Point {
  x: number;
  y: number;
  z: number;
}

export interface SeenPoint {
  x: number;
  y: number;
  depth: number;
}

export const RADIUS = 118;
export const HEIGHT = 84;
const LOBES = 8;
const TOP = -HEIGHT * 0.78;
const DISTANCE = 900;

/** What an eye sees that goes round the pumpkin and looks down on it. */
export function camera(rotation: number, tilt: number): (point: Point) => SeenPoint {
  const [cosR, sinR, cosT, sinT] = [Math.cos(rotation), Math.sin(rotation), Math.cos(tilt), Math.sin(tilt)];
  return ({ x, y, z }) => {
    const across = x * cosR - z * sinR;
    const away = x * sinR + z * cosR;
    const down = y * cosT - away * sinT;
    const depth = y * sinT + away * cosT;
    const scale = DISTANCE / (DISTANCE + depth);
    return { x: across * scale, y: down * scale, depth };
  };
}

/** Round the pumpkin by the first angle, and from its top to its bottom by the second. */
export function surface(around: number, down: number): Point {
  const [sin, cos] = [Math.sin(down), Math.cos(down)];
  const lobe = 0.84 + 0.16 * Math.abs(Math.cos((LOBES / 2) * around)) ** 0.7;
  const radius = RADIUS * sin * lobe;
  return {
    x: radius * Math.cos(around),
    y: -HEIGHT * cos * (0.78 + 0.22 * sin),
    z: radius * Math.sin(around),
  };
}

export const CROWN: Point = { x: 0, y: TOP, z: 0 };

export function stemPoint(part: number): Point {
  return { x: 9 * part ** 2, y: TOP - 30 * part, z: 3 * part };
}

export function curlPoint(angle: number): Point {
  const radius = 9 - (2.4 * angle) / Math.PI;
  return { x: 12 + radius * Math.cos(angle), y: TOP - 26 - 0.9 * radius * Math.sin(angle), z: 2 };
}
