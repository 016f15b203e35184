/** How far a delete reaches from the caret. A pill is one character, and a word of its own. */
import { isMark } from './pill-marks.ts';

const isPair = (text: string, at: number) => (text.codePointAt(at) ?? 0) > 0xffff;
const isSpace = (character: string | undefined) => character !== undefined && /\s/.test(character);

function isWordCharacter(character: string | undefined): boolean {
  return character !== undefined && !isSpace(character) && !isMark(character);
}

export function before(text: string, offset: number): number {
  return Math.max(0, offset - (isPair(text, offset - 2) ? 2 : 1));
}

export function after(text: string, offset: number): number {
  return Math.min(text.length, offset + (isPair(text, offset) ? 2 : 1));
}

export function wordBefore(text: string, offset: number): number {
  let at = offset;
  while (isSpace(text[at - 1])) at -= 1;
  if (isMark(text[at - 1])) return at - 1;
  while (isWordCharacter(text[at - 1])) at -= 1;
  return at;
}

export function wordAfter(text: string, offset: number): number {
  let at = offset;
  while (isSpace(text[at])) at += 1;
  if (isMark(text[at])) return at + 1;
  while (isWordCharacter(text[at])) at += 1;
  return at;
}

export function lineStart(text: string, offset: number): number {
  return offset === 0 ? 0 : text.lastIndexOf('\n', offset - 1) + 1;
}

export function lineEnd(text: string, offset: number): number {
  const end = text.indexOf('\n', offset);
  return end === -1 ? text.length : end;
}
