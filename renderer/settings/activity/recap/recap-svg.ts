/** The picture of the last thirty days. It is always the same, whatever the window looks like. */
import { arcMidpoint, arcPath, dayArcs, dayMarks } from '../statistics/ring.ts';
import type { RecentDay } from '../statistics/summary.ts';
import wordmark from './wordmark.png?inline';

export const RECAP_WIDTH = 1080;
export const RECAP_HEIGHT = 1350;
const MARGIN = 96;
const CENTER = { x: 540, y: 610 };
/**
 * The thickest stroke is 52, so the ring reaches 326 from its centre: from 284 down to 936, clear
 * of the figures that start at 1040.
 */
const RADIUS = 300;
/**
 * Names are in single quotes because the list goes into a double-quoted attribute.
 */
const FONT = "-apple-system, BlinkMacSystemFont, 'SF Pro Text', 'Segoe UI', 'Helvetica Neue', sans-serif";

const BACKGROUND = '#0c0c0d';
const GOLD = '#cb9f53';
const GOLD_BRIGHT = '#e3bd78';
const EMPTY = '#232327';
const QUIET = '#5b5b63';
const MUTED = '#9b9ba3';
const HAIRLINE = '#2a2a2f';
const WHITE = '#ffffff';

/** Where the lettering stands in the picture of the wordmark. */
const WORDMARK_BOX = { x: 152, y: 414, width: 720, canvas: 1024 };
const WORDMARK_WIDTH = 210;

/** Every value is written out already. */
export interface RecapContent {
  period: string;
  centerValue: string;
  centerCaption: string;
  /**
   * May be empty, and then no element is written for it.
   */
  highlight: string;
  stats: readonly { value: string; label: string }[];
  days: readonly RecentDay[];
  tagline: string;
}

/**
 * Builds the SVG as one string. Later elements paint over earlier ones, so the background has to
 * come first and the value in the middle after the ring.
 */
export function recapSvg(content: RecapContent): string {
  const { period, centerValue, centerCaption, highlight, stats, days, tagline } = content;
  const middle = { x: CENTER.x, anchor: 'middle' } as const;
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${RECAP_WIDTH}" height="${RECAP_HEIGHT}" viewBox="0 0 ${RECAP_WIDTH} ${RECAP_HEIGHT}" font-family="${FONT}">`,
    `<rect width="${RECAP_WIDTH}" height="${RECAP_HEIGHT}" fill="${BACKGROUND}"/>`,
    wordmarkImage(),
    text(period, {
      x: RECAP_WIDTH - MARGIN,
      y: MARGIN + 44,
      fill: GOLD,
      size: 30,
      weight: 600,
      spacing: 6,
      anchor: 'end',
    }),
    ring(days),
    text(centerValue, { ...middle, y: 660, fill: WHITE, size: 190, weight: 700 }),
    text(centerCaption, { ...middle, y: 722, fill: MUTED, size: 34 }),
    highlight && text(highlight, { ...middle, y: 778, fill: GOLD, size: 32, weight: 600 }),
    figures(stats),
    text(tagline, { ...middle, y: 1262, fill: QUIET, size: 28 }),
    '</svg>',
  ].join('');
}

/**
 * Places the whole square image so that the lettering inside it, not the image's edge, starts at
 * the margin. The scale is 210 / 720 ≈ 0.29, which puts the image at x 51.67 and y −24.75 with a
 * size of 298.67; the lettering then begins at 96, 96.
 */
function wordmarkImage(): string {
  const scale = WORDMARK_WIDTH / WORDMARK_BOX.width;
  const [x, y] = [MARGIN - WORDMARK_BOX.x * scale, MARGIN - WORDMARK_BOX.y * scale];
  const size = num(WORDMARK_BOX.canvas * scale);
  return `<image href="${wordmark}" x="${num(x)}" y="${num(y)}" width="${size}" height="${size}"/>`;
}

/**
 * The same marks and arcs as on the page, with measures and colours of its own. Colours are
 * written into each element, since no style sheet applies to the picture.
 */
function ring(days: readonly RecentDay[]): string {
  const arcs = dayArcs(days.length);
  return dayMarks(days)
    .map((mark, place) => {
      // Both lists are as long as `days`, so the fallback is there for the type.
      const arc = arcs[place] ?? { start: 0, end: 0 };
      if (mark.kind === 'rest') {
        const { x, y } = arcMidpoint(CENTER, RADIUS, arc);
        return `<circle cx="${num(x)}" cy="${num(y)}" r="5" fill="${QUIET}"/>`;
      }
      // Used days run from 18 to 52 with their weight: half of the fullest day's time gives 35.
      const [colour, width] =
        mark.kind === 'used' ? [mark.fullest ? GOLD_BRIGHT : GOLD, 18 + 34 * mark.weight] : [EMPTY, 14];
      return `<path d="${arcPath(CENTER, RADIUS, arc)}" fill="none" stroke="${colour}" stroke-width="${num(width)}"/>`;
    })
    .join('');
}

function figures(stats: RecapContent['stats']): string {
  // Three figures get 888 / 3 = 296 each, with centres at 244, 540 and 836 and dividers at 392 and
  // 688. The 1 keeps an empty list from dividing by zero.
  const width = (RECAP_WIDTH - 2 * MARGIN) / Math.max(1, stats.length);
  return stats
    .map(({ value, label }, place) => {
      const left = num(MARGIN + width * place);
      const x = MARGIN + width * (place + 0.5);
      const divider = `<line x1="${left}" y1="1040" x2="${left}" y2="1150" stroke="${HAIRLINE}" stroke-width="2"/>`;
      return [
        place > 0 ? divider : '',
        text(value, { x, y: 1098, fill: WHITE, size: 56, weight: 700, anchor: 'middle' }),
        text(inCapitals(label), { x, y: 1142, fill: MUTED, size: 24, spacing: 2, anchor: 'middle' }),
      ].join('');
    })
    .join('');
}

/** Other scripts have none, or lose something by them. */
function inCapitals(label: string): string {
  // From space to tilde is printable ASCII. One letter outside it keeps the label as it is: `ß`,
  // for one, would become `SS`.
  return /^[ -~]*$/.test(label) ? label.toUpperCase() : label;
}

interface Placement {
  x: number;
  y: number;
  fill: string;
  size: number;
  weight?: number;
  spacing?: number;
  anchor?: 'middle' | 'end';
}

/**
 * `y` is the baseline of the text, not its top. Content is escaped but attribute values are not,
 * so `fill` and the rest must stay values that need no escaping.
 */
function text(content: string, { x, y, fill, size, weight, spacing, anchor }: Placement): string {
  const attributes = {
    x: num(x),
    y: num(y),
    fill,
    'font-size': size,
    'font-weight': weight,
    'letter-spacing': spacing,
    'text-anchor': anchor,
  };
  // Options that were not given would otherwise be written out as "undefined". A 0 is kept.
  const given = Object.entries(attributes).filter(([, value]) => value !== undefined);
  return `<text ${given.map(([name, value]) => `${name}="${value}"`).join(' ')}>${escaped(content)}</text>`;
}

const ENTITIES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };

function escaped(content: string): string {
  // One pass over the text, so the `&` of an entity just put in is not escaped again.
  return content.replace(/[&<>"]/g, (letter) => ENTITIES[letter] ?? letter);
}

/**
 * Two decimals at most, to keep the markup short: 51.6667 becomes 51.67.
 */
function num(value: number): string {
  return String(Math.round(value * 100) / 100);
}
