/*
 * Checks the bar's shape, its countdown and its meter as plain functions, without drawing
 * anything. The shape is tested through capsuleOf and shellOf together, from a dictation state and
 * its causes to one name; the meter by feeding its springs frame after frame.
 */
import { expect, it } from 'vitest';
import { CONFIG } from '../bar.fixture.ts';
import type { SteadyState } from '../bridge-state.ts';
import { capsuleOf, clockOf, type ShellCauses, type ShellState, shellOf } from './shell-state.ts';
import { restingSprings, stepSprings, targetHeights } from './springs.ts';

const IDLE = { phase: 'idle' } as const;
const LIVE = { config: { ...CONFIG, meetingLive: true } };
const SHY = { config: { ...CONFIG, visibility: 'whileDictating' } } as const;

// A capsule that does something shows even on a bar kept for dictating, a drag goes before all
// else, and a cancelled dictation leaves the handle unless a meeting is live.
it.each<[SteadyState, Partial<ShellCauses>, ShellState]>([
  [IDLE, {}, 'handle'],
  [IDLE, { hovering: true }, 'tools'],
  [IDLE, { hovering: true, config: { ...CONFIG, hidden: true } }, 'gone'],
  [IDLE, SHY, 'gone'],
  [IDLE, LIVE, 'gone'],
  [IDLE, { handoff: true }, 'pill'],
  [{ ...IDLE, autoSend: { until: 1 } }, { hovering: true }, 'countdown'],
  [{ phase: 'listening', trigger: 'bar' }, SHY, 'handsfree'],
  [{ phase: 'listening', trigger: 'hold' }, LIVE, 'hold'],
  [{ phase: 'listening', trigger: 'ring', provisional: true }, {}, 'hold'],
  [{ phase: 'pasting' }, {}, 'processing'],
  [{ phase: 'pasting' }, { puck: true }, 'gone'],
  [{ phase: 'cancelled' }, { ...SHY, hovering: true }, 'handle'],
  [{ phase: 'cancelled' }, LIVE, 'gone'],
])('gives the bar its shape (%#)', (state, causes, shape) => {
  // The row's causes are spread last and replace these defaults.
  const calm = { config: CONFIG, puck: false, handoff: false, hovering: false };
  expect(shellOf({ ...calm, capsule: capsuleOf(state, true), ...causes })).toBe(shape);
});

it('counts down the last thirty seconds', () => {
  // The countdown starts exactly at 570,000 ms. With 999 ms left it still reads 1, and past the
  // end it stays at 0.
  expect([569_999, 570_000, 599_001, 600_500].map(clockOf)).toEqual([undefined, 30, 1, 0]);
});

it('swings the meter up to a voice, within its capsule also after late frames, and back to rest', () => {
  // Shared by the three calls of hear, each of which goes on from where the last one left the
  // springs, so their order matters.
  let springs = restingSprings();
  function hear(level: number, frameSeconds: number): number[] {
    for (let frame = 0; frame < 120; frame++) {
      springs = stepSprings(springs, targetHeights(level, frame * frameSeconds), frameSeconds);
      expect(springs.every(({ length }) => length >= 2.5 && length <= 13)).toBe(true);
    }
    // Rounded to tenths, so a spring that is still a hair away from rest counts as resting.
    return springs.map(({ length }) => Math.round(length * 10) / 10);
  }
  const loud = hear(1, 1 / 60);
  expect(loud[4]).toBeGreaterThan(8);
  expect(loud[0]).toBeLessThan(5);
  // A level far above the loud one, with three seconds between frames: the bounds checked in the
  // loop must hold here too.
  hear(7, 3);
  expect(new Set(hear(0, 1 / 60))).toEqual(new Set([2.5]));
});
