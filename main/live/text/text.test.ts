/*
 * Checks how marks are put into Latin form, how long turns are cut and timed, and how a growing
 * text gives up settled sentences. Turns and previews work on words that `spoken` makes of plain
 * strings. A preview remembers earlier calls, so the order of hearings matters.
 */
import { describe, expect, test } from 'vitest';
import { runTogether } from '../scribe/server-messages.ts';
import { spoken } from '../scribe/socket.fixture.ts';
import { latinMarksMapped, latinMarksText } from './latin-marks.ts';
import { createSentencePreview, steadyText } from './sentence-preview.ts';
import { splitTurn } from './turn-splitting.ts';
import { turnsOf } from './turns.ts';

test.each([
  ['Yes，we can', 'Yes, we can'],
  ['Yes， we can。', 'Yes, we can.'],
  ['你好，世界。', '你好，世界。'],
  ['OK。好的', 'OK。好的'],
  ['OK。 好的', 'OK. 好的'],
  ['我用 Zoom，then', '我用 Zoom，then'],
  ['我用 Zoom. Fine，then', '我用 Zoom. Fine, then'],
  ['wait——what', 'wait—what'],
  ['well....so... no', 'well... so... no'],
])('the marks of %s', (text, mapped) => {
  expect(latinMarksText(text)).toBe(mapped);
});

test('offsets move with the marks', () => {
  const { at } = latinMarksMapped('a，b....c');
  // The run of four dots becomes three and a space, so offset 5, inside it, lands at 8 together
  // with the c.
  expect([1, 2, 5, 7].map(at)).toEqual([1, 3, 8, 8]);
});

describe('a long turn', () => {
  const words = (count: number, marks: Record<number, string> = {}) =>
    Array.from({ length: count }, (_, index) => `w${marks[index + 1] ?? ''}`).join(' ');

  // With 31 of 35 words before the stop, the tail of 4 is under 8 and stays; 10 of 41 stand alone.
  // Without marks, the 80th word's first letter reaches the limit and the cut falls back to the
  // space before it, leaving 79.
  test.each([
    [25, { 12: '.' }, [25]],
    [35, { 31: '.' }, [35]],
    [41, { 31: '."' }, [31, 10]],
    [100, {}, [79, 21]],
    [100, { 50: ',' }, [50, 50]],
    [75, { 62: ';' }, [62, 13]],
    [65, { 30: '.', 60: '.' }, [30, 35]],
  ])('of %i words with the marks %o', (count, marks, lengths) => {
    const pieces = splitTurn(words(count, marks), 0, 1000);
    expect(pieces.map(({ text }) => text.split(' ').length)).toEqual(lengths);
  });

  test('without spaces is cut by its characters', () => {
    // At 0.375 each, the 214th character is the first to reach 80 (80.25).
    expect(splitTurn('字'.repeat(300), 0, 1).map(({ text }) => text.length)).toEqual([214, 86]);
  });

  test('is timed by its words, or else by their share', () => {
    const [turn] = turnsOf(spoken(words(40, { 30: '.' })), 1000);
    const times = (marks = turn?.marks) =>
      splitTurn(turn?.text ?? '', 1000, 41_000, marks).map(({ startMs, endMs }) => [startMs, endMs]);
    // Word 31 is the first mark above weight 30, and its start gives 16 000. Without marks, 30 of
    // 40 words take three quarters of 40 000 ms, which gives 31 000.
    expect(times().flat()).toEqual([1000, 16_000, 16_000, 41_000]);
    expect(times([]).flat()).toEqual([1000, 31_000, 31_000, 41_000]);
  });
});

describe('the sentence preview', () => {
  function preview() {
    const made = createSentencePreview();
    return (text: string, now = 0, canSettle = true, speechThrough = 0) => {
      const { sentences, ...rest } = made.update(text, spoken(text), now, canSettle, speechThrough);
      return { ...rest, settled: sentences.map((sentence) => sentence.text) };
    };
  }

  test.each([
    ['Hello there. How', 'Hello there. How are', ['Hello there.'], 'How are'],
    ['He said "go." And', 'He said "go." And then', ['He said "go."'], 'And then'],
    ['One. Two. Three', 'One. Two. Three four', ['One.', 'Two.'], 'Three four'],
    ['Well... so', 'Well... so then', [], 'Well... so then'],
    ['Hello there, how', 'Hello there. How are', [], 'Hello there. How are'],
  ])('%s, then %s', (first, second, settled, tail) => {
    const hear = preview();
    expect(hear(first).settled).toEqual([]);
    expect(hear(second)).toEqual({ settled, tail });
  });

  test('a lone sentence must stand still, with no speech after it', () => {
    const hear = preview();
    hear('We agree.', 1000);
    // A wait of 120 ms leaves 180 of 300. At 1300 the time is up, so later speech and then
    // `canSettle` are what hold the sentence back in the next two calls.
    expect(hear('We agree.', 1120)).toMatchObject({ settled: [], waitMs: 180 });
    expect(hear('We agree.', 1300, true, 1.2).settled).toEqual([]);
    expect(hear('We agree.', 1300, false).settled).toEqual([]);
    expect(hear('We agree.', 1300, true, 1.1)).toEqual({ settled: ['We agree.'], tail: '' });
  });

  test('what was settled stays out of the tail when the service rewrites it', () => {
    const hear = preview();
    hear('Hello their. How');
    hear('Hello their. How are');
    // The two settled words are dropped though one is now spelled differently and their full stop
    // is gone.
    expect(hear('Hello there, how are you').tail).toBe('how are you');
  });

  test.each([
    ['we could rel-', 'we could'],
    ['really? ', 'really'],
  ])('the steady part of "%s"', (text, steady) => {
    const words = spoken(text.trim());
    expect(steadyText(`${runTogether(words)} `, words)).toBe(steady);
  });
});
