/** The numbers by which Windows names the keys that a dictation key is made of. */
import type { ChordModifier, ModifierKey } from '../trigger-key.ts';

export const VK_ESCAPE = 27;
export const VK_LCONTROL = 162;
/** The system adds a left Control with this scan code to every AltGr. */
export const ALTGR_CONTROL_SCAN = 541;

/** Option is Alt and Command is the Windows key; no keyboard tells of its fn key. */
export const MODIFIER_VK: Partial<Record<ModifierKey, number>> = {
  leftShift: 160,
  rightShift: 161,
  leftControl: 162,
  rightControl: 163,
  leftOption: 164,
  rightOption: 165,
  leftCommand: 91,
  rightCommand: 92,
};

export const CHORD_VKS: Record<ChordModifier, number[]> = {
  shift: [160, 161],
  control: [162, 163],
  option: [164, 165],
  command: [91, 92],
  fn: [],
};

const EXTENDED = 0xe000;

/** Keys that follow each other have scan codes that do: the first one's, and the Mac's number for each. */
const ROWS: [firstScan: number, macKeys: number[]][] = [
  // 1 to 0, -, =, Backspace, Tab
  [2, [18, 19, 20, 21, 23, 22, 26, 28, 25, 29, 27, 24, 51, 48]],
  // Q to P, [, ], Return
  [16, [12, 13, 14, 15, 17, 16, 32, 34, 31, 35, 33, 30, 36]],
  // A to L, ;, ', `
  [30, [0, 1, 2, 3, 5, 4, 38, 40, 37, 41, 39, 50]],
  // \, Z to M, comma, full stop, /
  [43, [42, 6, 7, 8, 9, 11, 45, 46, 43, 47, 44]],
  // Space
  [57, [49]],
  // F1 to F10, F11 and F12
  [59, [122, 120, 99, 118, 96, 97, 98, 100, 101, 109]],
  [87, [103, 111]],
  // Up, left, right, down
  [EXTENDED + 72, [126]],
  [EXTENDED + 75, [123]],
  [EXTENDED + 77, [124]],
  [EXTENDED + 80, [125]],
];

/** A chord stores its key by the Mac's number on every system. This is the same key of a US keyboard on a PC. */
export const SCAN_BY_MAC_KEY: ReadonlyMap<number, number> = new Map(
  ROWS.flatMap(([firstScan, macKeys]) => macKeys.map((key, place) => [key, firstScan + place])),
);
