/**
 * How a code fills its boxes: always from the left and without gaps, whichever box is typed in. Each rule
 * gives the code as it then stands and the box to go on from.
 */
import { within } from '../../../main/base/values/within.ts';

export const CODE_LENGTH = 6;

export interface CodeEntry {
  code: string;
  box: number;
}

/** Takes typed, pasted or filled-in text at a box. Nothing comes of text without a digit. */
export function enterDigits(code: string, box: number, text: string): CodeEntry | undefined {
  const digits = text.normalize('NFKC').replace(/[^0-9]/g, '');
  if (!digits) return undefined;
  const entered = (code.slice(0, box) + digits).slice(0, CODE_LENGTH);
  return { code: entered, box: nearestBox(entered.length) };
}

/** Takes away the digit of a box and all after it; in an empty box, the digit before. */
export function eraseDigit(code: string, box: number): CodeEntry {
  if (box < code.length) return { code: code.slice(0, box), box };
  return { code: code.slice(0, Math.max(0, box - 1)), box: nearestBox(box - 1) };
}

export function nearestBox(box: number): number {
  return within(0, box, CODE_LENGTH - 1);
}
