/**
 * The greeting second by second: the pumpkin grows in the middle of the window, flies to the corner of the profile's
 * picture, and lands there as the badge that stays.
 */
import { drawWire } from './draw-wire.ts';
import { backOut, clamp, easeInOut, easeOut, easeSine } from './easing.ts';
import type { PumpkinColors } from './pumpkin-colors.ts';
import { BODY_CENTER, BODY_WIDTH, drawSolid } from './solid-pumpkin.ts';

const GROW_START = 0.1;
const GROW_END = 1.4;
const GROW = GROW_END - GROW_START;
/** Of the wire's own clock, while it grows. */
const WIRE_CLOCK = 2.45;
export const SPLASH_EXIT = 1.9;
export const SPLASH_END = 2.5;
const EXIT = SPLASH_END - SPLASH_EXIT;

/** What the drawing is made for. */
const STAGE_WIDTH = 1180;
const STAGE_HEIGHT = 760;
const STAGE_MIDDLE = 350;
const LARGEST = 1.25;
const WIRE_WIDTH = 236;
const BADGE_SCALE = 14 / 16;
const BADGE_RADIUS = 9;
const BADGE_INSET = 5;

/** How far a phase of the exit is, told in parts of the whole exit. */
function exitPart(time: number, from: number, length: number): number {
  return clamp((time - SPLASH_EXIT - EXIT * from) / (EXIT * length));
}

export interface SplashLook {
  ground: number;
  chip: { opacity: number; offset: number };
  words: { opacity: number; offset: number };
}

export function splashLook(time: number): SplashLook {
  const chipIn = easeOut((time - GROW_START - 0.612 * GROW) / (0.26 * GROW));
  const out = 1 - easeInOut(exitPart(time, 0, 0.4));
  return {
    ground: 1 - easeInOut(exitPart(time, 0.08, 0.62)),
    chip: { opacity: chipIn * out, offset: 4 * (1 - chipIn) - 4 * (1 - out) },
    words: { opacity: out, offset: 6 * (1 - out) },
  };
}

/** The corner of the picture on which the pumpkin lands. */
export interface Landing {
  right: number;
  bottom: number;
}

interface Frame {
  time: number;
  width: number;
  height: number;
  colors: PumpkinColors;
  landing?: Landing;
}

export function drawSplash(surface: CanvasRenderingContext2D, frame: Frame) {
  const { time, width, height, colors, landing } = frame;
  if (time < GROW_START) return;
  const start = { x: width / 2, y: (height * STAGE_MIDDLE) / STAGE_HEIGHT };
  const fit = Math.min(LARGEST, width / STAGE_WIDTH, height / STAGE_HEIGHT);
  const wire = { clock: clamp((time - GROW_START) / GROW) * WIRE_CLOCK, spin: time };

  if (!landing) {
    const opacity = splashLook(time).ground;
    place(surface, start, fit, () => drawWire(surface, colors, { ...wire, opacity, glow: 1, lineScale: 1 }));
    return;
  }

  const disc = { x: landing.right - BADGE_INSET, y: landing.bottom - BADGE_INSET };
  const discOpen = exitPart(time, 0.62, 0.26);
  if (discOpen > 0) {
    surface.fillStyle = colors.disc;
    surface.beginPath();
    surface.arc(disc.x, disc.y, BADGE_RADIUS * backOut(discOpen), 0, 2 * Math.PI);
    surface.fill();
  }

  const flight = exitPart(time, -0.06, 0.88);
  const end = { x: disc.x, y: disc.y + BADGE_SCALE * (BODY_CENTER.y - 8) };
  const at = onTheWay(start, end, easeInOut(flight));
  const smallest = (BADGE_SCALE * BODY_WIDTH) / WIRE_WIDTH;
  const scale = fit * (smallest / fit) ** easeSine(1.08 * flight);

  const wireLeft = 1 - clamp((flight - 0.5) / 0.32);
  if (wireLeft > 0) {
    const glow = 1 - clamp(flight / 0.3);
    const lineScale = 1 / Math.sqrt(scale);
    place(surface, at, scale, () =>
      drawWire(surface, colors, { ...wire, opacity: wireLeft, glow, lineScale }),
    );
  }
  const solid = clamp((flight - 0.42) / 0.3);
  if (solid > 0) {
    const pop = 1 + 0.14 * Math.sin(Math.PI * exitPart(time, 0.8, 0.2));
    place(surface, at, ((scale * WIRE_WIDTH) / BODY_WIDTH) * pop, () => {
      surface.globalAlpha = solid;
      surface.translate(-BODY_CENTER.x, -BODY_CENTER.y);
      drawSolid(surface, colors);
    });
  }
}

interface Spot {
  x: number;
  y: number;
}

/** First mostly down, then across to the corner. */
function onTheWay(start: Spot, end: Spot, part: number): Spot {
  const bend = { x: start.x + 0.15 * (end.x - start.x), y: end.y + 0.35 * (start.y - end.y) };
  const along = (axis: 'x' | 'y') =>
    (1 - part) ** 2 * start[axis] + 2 * (1 - part) * part * bend[axis] + part ** 2 * end[axis];
  return { x: along('x'), y: along('y') };
}

function place(surface: CanvasRenderingContext2D, { x, y }: Spot, scale: number, draw: () => void) {
  surface.save();
  surface.translate(x, y);
  surface.scale(scale, scale);
  draw();
  surface.restore();
}
