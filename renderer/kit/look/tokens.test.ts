/*
 * Reads the stylesheet as raw text and checks, for light and dark alike, that each listed ink
 * reaches a contrast of 4.5 on each listed ground. `colour` finds a role's hex value, and
 * `contrast` compares two of them through `luminance`.
 */
import { describe, expect, it } from 'vitest';
import tokens from './tokens.css?raw';

const WRITTEN_IN = ['ink', 'ink-soft', 'ink-faint', 'accent', 'success', 'warning', 'danger', 'gold-ink'];
const WRITTEN_ON = ['surface', 'raised', 'fill'];

describe.each(['light', 'dark'])('the %s look', (look) => {
  it.each(WRITTEN_IN)('can be read in %s', (ink) => {
    for (const ground of WRITTEN_ON) {
      expect(contrast(colour(ink, look), colour(ground, look)), `on ${ground}`).toBeGreaterThanOrEqual(4.5);
    }
  });

  it('can be read in white on what warns', () => {
    expect(contrast('#ffffff', colour('danger-fill', look))).toBeGreaterThanOrEqual(4.5);
  });
});

function colour(role: string, look: string): string {
  // A role must be written in exactly this form: any other spelling ends in the error below.
  const [, light, dark] = new RegExp(`--${role}: light-dark\\((#\\w{6}), (#\\w{6})\\)`).exec(tokens) ?? [];
  const value = look === 'light' ? light : dark;
  if (!value) throw new Error(`No colour for ${role}.`);
  return value;
}

function contrast(one: string, other: string): number {
  // Sorted, so the order of the arguments doesn't matter: black and white give 1.05 / 0.05 = 21
  // either way.
  const [darker = 0, lighter = 0] = [luminance(one), luminance(other)].sort((a, b) => a - b);
  return (lighter + 0.05) / (darker + 0.05);
}

/** Relative luminance as WCAG 2 defines it. */
function luminance(hex: string): number {
  // The offsets skip the `#`.
  const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
    const value = Number.parseInt(hex.slice(at, at + 2), 16) / 255;
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}
