import { expect, test } from 'vitest';
import type { KeySpec } from '../trigger-key.ts';
import { SCAN_BY_MAC_KEY } from './key-codes.ts';
import { createKeyDecider } from './key-decider.ts';

const KEYS: Record<string, [vk: number, scan: number]> = {
  rAlt: [165, 57_400],
  lAlt: [164, 56],
  rCtrl: [163, 57_373],
  lCtrl: [162, 29],
  altGrCtrl: [162, 541],
  shift: [160, 42],
  esc: [27, 1],
  c: [67, 46],
  d: [68, 32],
};
const RIGHT_ALT: KeySpec = { kind: 'modifier', which: 'rightOption' };
const RIGHT_CONTROL: KeySpec = { kind: 'modifier', which: 'rightControl' };
const CHORD: KeySpec = { kind: 'chord', keyCode: 2, modifiers: ['control', 'shift'] };

/** "+c" presses a key and "-c" releases it; a number is the time from then on. */
function play(toggle: KeySpec | null, hold: KeySpec | null, script: string): string {
  const decider = createKeyDecider();
  decider.configure(toggle, hold);
  let t = 0;
  const actions = script.split(' ').flatMap((step) => {
    const [vk, scan = 0] = KEYS[step.slice(1)] ?? [];
    if (vk) return decider.process({ type: 'key', vk, scan, down: step[0] === '+', t });
    if (step === 'click') return decider.process({ type: 'pointer', t });
    if (step === 'lost') return decider.lostEvents();
    if (step === 'active') decider.setActive(true);
    else t = Number(step);
    return [];
  });
  return actions.join(' ');
}

test.each([
  ['+rAlt +rAlt -rAlt', 'toggle'],
  ['+altGrCtrl +rAlt -altGrCtrl -rAlt', 'toggle'],
  ['+altGrCtrl +rAlt +c -c -altGrCtrl -rAlt', ''],
  ['+shift +rAlt -rAlt -shift', ''],
  ['+lAlt -lAlt', ''],
  ['+rCtrl +rCtrl -rCtrl', 'holdDown holdUp'],
  ['+rCtrl 999 +c -c -rCtrl +rCtrl -rCtrl', 'holdDown interrupted holdDown holdUp'],
  ['+rCtrl 1000 +c -c -rCtrl', 'holdDown holdUp'],
  ['+c +rCtrl -c -rCtrl', 'holdDown holdUp'],
  ['+rCtrl 500 click click -rCtrl', 'holdDown interrupted'],
  ['+rCtrl active +esc -esc -rCtrl', 'holdDown cancel'],
  ['+rCtrl +esc -esc -rCtrl', 'holdDown interrupted'],
  ['+rCtrl 5000 lost -rCtrl lost +rCtrl', 'holdDown interrupted holdDown'],
])('with the default keys, %s gives "%s"', (script, actions) => {
  expect(play(RIGHT_ALT, RIGHT_CONTROL, script)).toBe(actions);
});

test.each([
  ['+lCtrl +shift +d +d -d', 'toggle', 'holdDown holdUp'],
  ['+rCtrl +shift +d -shift -d', 'toggle', 'holdDown holdUp'],
  ['+lCtrl +rCtrl +shift +d -lCtrl', 'toggle', 'holdDown'],
  ['+lCtrl +shift +lAlt +d -d', '', ''],
  ['+lCtrl +d -d', '', ''],
])('with a chord, %s gives "%s" as the toggle and "%s" as the hold', (script, asToggle, asHold) => {
  expect([play(CHORD, null, script), play(null, CHORD, script)]).toEqual([asToggle, asHold]);
});

test('the fn key is never pressed on Windows', () => {
  const withFn: KeySpec = { kind: 'chord', keyCode: 2, modifiers: ['fn'] };
  expect(play(withFn, { kind: 'modifier', which: 'fn' }, '+d -d +rCtrl -rCtrl')).toBe('');
});

test('a key of the Mac is the same key of a PC', () => {
  const scans = {
    0: 30,
    1: 31,
    12: 16,
    18: 2,
    29: 11,
    36: 28,
    48: 15,
    49: 57,
    51: 14,
    44: 53,
    50: 41,
    96: 63,
    109: 68,
    111: 88,
    123: 57_419,
    126: 57_416,
  };
  expect(Object.fromEntries(SCAN_BY_MAC_KEY)).toMatchObject(scans);
  expect([SCAN_BY_MAC_KEY.size, new Set(SCAN_BY_MAC_KEY.values()).size]).toEqual([67, 67]);
});
