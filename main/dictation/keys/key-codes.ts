/**
 * The keys that a dictation chord can be made of. A chord names its key by the number that it has on a Mac keyboard,
 * on every system; pages know keys by the `code` of their keyboard events.
 */

const LETTER_CODES = {
  ...{ A: 0, S: 1, D: 2, F: 3, H: 4, G: 5, Z: 6, X: 7, C: 8, V: 9, B: 11, Q: 12, W: 13 },
  ...{ E: 14, R: 15, Y: 16, T: 17, O: 31, U: 32, I: 34, P: 35, L: 37, J: 38, K: 40, N: 45, M: 46 },
};

/** From 0 to 9. */
const DIGIT_CODES = [29, 18, 19, 20, 21, 23, 22, 26, 28, 25];

/** From F1 to F12. */
const FUNCTION_CODES = [122, 120, 99, 118, 96, 97, 98, 100, 101, 109, 103, 111];

type Key = [keyCode: number, eventCode: string, name: string];

const KEYBOARD: Key[] = [
  ...Object.entries(LETTER_CODES).map(([letter, keyCode]): Key => [keyCode, `Key${letter}`, letter]),
  ...DIGIT_CODES.map((keyCode, digit): Key => [keyCode, `Digit${digit}`, String(digit)]),
  ...FUNCTION_CODES.map((keyCode, index): Key => [keyCode, `F${index + 1}`, `F${index + 1}`]),
  [24, 'Equal', '='],
  [27, 'Minus', '-'],
  [30, 'BracketRight', ']'],
  [33, 'BracketLeft', '['],
  [36, 'Enter', '↩'],
  [39, 'Quote', "'"],
  [41, 'Semicolon', ';'],
  [42, 'Backslash', '\\'],
  [43, 'Comma', ','],
  [44, 'Slash', '/'],
  [47, 'Period', '.'],
  [48, 'Tab', '⇥'],
  [49, 'Space', 'Space'],
  [50, 'Backquote', '`'],
  [51, 'Backspace', '⌫'],
  [123, 'ArrowLeft', '←'],
  [124, 'ArrowRight', '→'],
  [125, 'ArrowDown', '↓'],
  [126, 'ArrowUp', '↑'],
];

/** As a Mac writes them. */
export const KEY_NAMES = new Map(KEYBOARD.map(([keyCode, , name]) => [keyCode, name]));
export const KEY_CODES = new Map(KEYBOARD.map(([keyCode, eventCode]) => [eventCode, keyCode]));
export const CODE_OF_KEY = new Map([...KEY_CODES].map(([eventCode, keyCode]) => [keyCode, eventCode]));
