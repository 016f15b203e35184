import { describe, expect, it } from 'vitest';
import type { BarExtent } from '../../../main/dictation/bar/bar-layout.ts';
import { startBar } from '../bar.fixture.ts';
import { hiddenMeanwhile, LAND_GIVE_UP_MS, LAND_MS, SHRINK_SETTLE_MS } from './extent-report.ts';
import { nearestDock } from './nearest-dock.ts';

function startReport(...first: BarExtent[]) {
  const { extents, clock, inputsOf } = startBar();
  const want = (extent: BarExtent) => extents.report('right', extent);
  for (const extent of first) want(extent);
  const hidden = (extent: BarExtent) => hiddenMeanwhile(extents.state.get(), 'right', extent);
  return { ...extents, clock, want, hidden, sent: () => inputsOf('setExtent') };
}

describe('the window’s extent', () => {
  it('grows at once, and shrinks only when the bar has been at rest for a moment', () => {
    const { clock, want, sent, hidden, windowShrank } = startReport('rest', 'hover', 'capsule', 'rest');
    clock.pass(SHRINK_SETTLE_MS - 1);
    want('hover');
    clock.pass(SHRINK_SETTLE_MS);
    expect(sent()).toEqual(['rest', 'hover']);

    want('rest');
    expect(hidden('rest').shrinking).toBe(true);
    clock.pass(SHRINK_SETTLE_MS);
    expect(sent()).toEqual(['rest', 'hover', 'rest']);
    windowShrank();
    clock.pass(LAND_MS - 1);
    expect(hidden('rest').shrinking).toBe(true);
    clock.pass(1);
    expect(hidden('rest').shrinking).toBe(false);
  });

  it('hides the page between a notice and a panel, but not for ever when the window stays as it is', () => {
    const { clock, want, sent, hidden } = startReport('message');
    expect([hidden('message').crossing, hidden('panel').crossing]).toEqual([false, true]);
    want('panel');
    expect(sent()).toEqual(['message', 'panel']);
    clock.pass(LAND_GIVE_UP_MS - 1);
    expect(hidden('panel').crossing).toBe(true);
    clock.pass(1);
    expect(hidden('panel').crossing).toBe(false);
  });
});

it.each([
  [10, 400, null, 'left'],
  [990, 10, null, 'right'],
  [10, 400, 'left', 'bottom'],
  // Halfway between the left target and the bottom one.
  [268, 581, null, 'bottom'],
  [267, 581, null, 'left'],
] as const)('docks a release at %i, %i with %s blocked at the %s', (x, y, blocked, dock) => {
  expect(nearestDock({ x, y }, { width: 1000, height: 800 }, blocked)).toBe(dock);
});
