/** The pumpkin in lines, as it grows from its seed: near lines are strong, far ones faint. */
import { clamp, easeInOut, easeOut } from './easing.ts';
import type { PumpkinColors } from './pumpkin-colors.ts';
import {
  CROWN,
  camera,
  curlPoint,
  HEIGHT,
  type Point,
  RADIUS,
  type SeenPoint,
  stemPoint,
  surface,
} from './pumpkin-shape.ts';

const TURN = 2 * Math.PI;
const TILT = -0.38;
const RIBS = 16;
const RIB_STEPS = 44;
const BANDS = [0.95, 1.57, 2.2];
const BAND_STEPS = 96;
const DOT_ROWS = [0.85, 1.57, 2.3];
const FAR_SIDE = 20;

export interface Wire {
  /** How far it has grown, in seconds of its own clock. */
  clock: number;
  spin: number;
  /** The light around it, and its shadow. */
  glow: number;
  /** Of the whole drawing. */
  opacity: number;
  lineScale: number;
}

type Surface = CanvasRenderingContext2D;

export function drawWire(surface2d: Surface, colors: PumpkinColors, wire: Wire) {
  const { clock, spin, opacity, lineScale } = wire;
  const see = camera(0.45 + 0.3 * spin, TILT);
  const grown = easeInOut((clock - 0.45) / 1.55);

  surface2d.save();
  surface2d.lineCap = 'round';
  surface2d.lineJoin = 'round';
  surface2d.strokeStyle = colors.ink;
  drawLight(surface2d, colors, { ...wire, grown });

  /** Draws the wire in pieces, each as strong as it is near. */
  function shaded(points: SeenPoint[], width: number, strength: number) {
    surface2d.lineWidth = width * lineScale;
    for (const [place, to] of points.entries()) {
      const from = points[place - 1];
      if (!from) continue;
      surface2d.globalAlpha = opacity * strength * shadeOf((from.depth + to.depth) / 2);
      surface2d.beginPath();
      surface2d.moveTo(from.x, from.y);
      surface2d.lineTo(to.x, to.y);
      surface2d.stroke();
    }
  }

  function plain(points: SeenPoint[], width: number, strength: number) {
    surface2d.lineWidth = width * lineScale;
    surface2d.globalAlpha = opacity * strength;
    surface2d.beginPath();
    for (const { x, y } of points) surface2d.lineTo(x, y);
    surface2d.stroke();
  }

  const ribAt = (rib: number) => (rib * Math.PI) / (RIBS / 2);
  for (let rib = 0; rib < RIBS; rib++) {
    const isGroove = rib % 2 === 1;
    const points = line(RIB_STEPS, (part) => surface(ribAt(rib), 0.03 + part * grown * (Math.PI - 0.06)));
    shaded(points.map(see), isGroove ? 1.25 : 0.5, isGroove ? 1 : 0.42);
  }

  for (const [place, down] of BANDS.entries()) {
    const part = clamp((grown - 0.15 - 0.06 * place) / 0.55);
    if (part === 0) continue;
    const points = line(BAND_STEPS, (step) => surface(step * part * TURN - Math.PI / 2, down));
    shaded(points.map(see), place === 1 ? 0.9 : 0.6, 0.7);
  }

  const dots = clamp((clock - 1.75) / 0.5);
  if (dots > 0) {
    surface2d.fillStyle = colors.dark ? colors.ink : 'white';
    surface2d.lineWidth = 0.9 * lineScale;
    for (let rib = 1; rib < RIBS; rib += 2) {
      for (const down of DOT_ROWS) {
        const at = see(surface(ribAt(rib), down));
        if (at.depth > FAR_SIDE) continue;
        circle(surface2d, at, 2.1);
        surface2d.globalAlpha = opacity * dots;
        surface2d.fill();
        surface2d.globalAlpha = opacity * dots * 0.7;
        surface2d.stroke();
      }
    }
  }

  const stem = clamp((clock - 1.5) / 0.5);
  if (stem > 0) plain(line(20, (part) => stemPoint(stem * part)).map(see), 2.4, 0.9);
  const curl = clamp((clock - 1.85) / 0.6);
  if (curl > 0) plain(line(40, (part) => curlPoint(curl * 2.6 * Math.PI * part)).map(see), 1.1, 0.7);

  const seed = see(CROWN);
  surface2d.globalAlpha = opacity;
  surface2d.fillStyle = colors.orange;
  circle(surface2d, seed, 3.4 * easeOut(clock / 0.4));
  surface2d.fill();
  if (clock < 1.2) {
    surface2d.strokeStyle = colors.orange;
    surface2d.lineWidth = lineScale;
    surface2d.globalAlpha = opacity * 0.5 * (1 - clock / 1.2);
    circle(surface2d, seed, 4 + 18 * clock);
    surface2d.stroke();
  }
  surface2d.restore();
}

/** The shadow on the floor, and the shine over the pumpkin. */
function drawLight(
  surface2d: Surface,
  { dark }: PumpkinColors,
  { glow, opacity, grown }: Wire & { grown: number },
) {
  const strength = grown * glow;
  if (strength <= 0) return;
  surface2d.save();
  surface2d.globalAlpha = opacity;

  surface2d.save();
  surface2d.translate(0, HEIGHT + 26);
  surface2d.scale(1, 0.22);
  const shadow = surface2d.createRadialGradient(0, 0, 4, 0, 0, 150);
  shadow.addColorStop(0, `rgb(0 0 0 / ${(dark ? 0.35 : 0.12) * strength})`);
  shadow.addColorStop(1, 'rgb(0 0 0 / 0)');
  surface2d.fillStyle = shadow;
  circle(surface2d, { x: 0, y: 0 }, 150);
  surface2d.fill();
  surface2d.restore();

  const reach = RADIUS * 1.35;
  const shine = surface2d.createRadialGradient(-40, -50, 10, 0, 0, reach);
  shine.addColorStop(0, `rgb(255 255 255 / ${(dark ? 0.1 : 0.6) * strength})`);
  shine.addColorStop(1, 'rgb(255 255 255 / 0)');
  surface2d.fillStyle = shine;
  circle(surface2d, { x: 0, y: 0 }, reach);
  surface2d.fill();
  surface2d.restore();
}

function shadeOf(depth: number): number {
  return 0.1 + 0.8 * clamp((RADIUS - depth) / (2 * RADIUS)) ** 1.4;
}

function line(steps: number, pointAt: (part: number) => Point): Point[] {
  return Array.from({ length: steps + 1 }, (_, step) => pointAt(step / steps));
}

function circle(surface2d: Surface, { x, y }: Pick<SeenPoint, 'x' | 'y'>, radius: number) {
  surface2d.beginPath();
  surface2d.arc(x, y, radius, 0, TURN);
}
