import { describe, expect, it } from 'vitest';
import { enterDigits, eraseDigit } from './code-entry.ts';

describe('enterDigits', () => {
  it.each([
    ['a first digit', '', 0, '1', '1', 1],
    ['a paste with a space and a dash into any box', '', 3, '12 34-56', '123456', 5],
    ['a digit far to the right of the last', '12', 4, '3', '123', 3],
    ['a digit over an earlier one, which drops the rest', '123456', 1, '9', '19', 2],
    ['more digits than there are boxes', '123', 3, '456789', '123456', 5],
    ['full-width digits of an input method', '', 0, '１２３', '123', 3],
  ])('takes %s', (_, code, box, text, entered, next) => {
    expect(enterDigits(code, box, text)).toEqual({ code: entered, box: next });
  });

  it('takes no letters', () => {
    expect(enterDigits('12', 2, 'x')).toBeUndefined();
  });
});

describe('eraseDigit', () => {
  it.each([
    ['a digit in the middle takes those after it along', '123456', 3, '123', 3],
    ['the first empty box takes the last digit', '123', 3, '12', 2],
    ['an empty box further right only steps back', '12', 4, '12', 3],
    ['the first box of an empty code stays', '', 0, '', 0],
  ])('%s', (_, code, box, left, next) => {
    expect(eraseDigit(code, box)).toEqual({ code: left, box: next });
  });
});
