/*
 * Pins down the arithmetic of the column's place and width, and which stored choices are taken.
 */
import { expect, test } from 'vitest';

const { DEFAULT_PREFS, isSplitPrefs, placeColumn, splitDivider } = await import('./column-placement.ts');

// 900 is the chat's 520 plus the column's least 380. At 1300 an opened tab gets half, 650; at 1000
// half would be 500, but the chat leaves only 480.
test.each([
  ['a narrow page has it over the chat', 899, {}, false, { beside: false, width: 420 }],
  ['one that is just wide enough beside it', 900, {}, false, { beside: true, width: 380 }],
  ['never wider than the page', 300, {}, false, { beside: false, width: 300 }],
  ['an opened tab takes half of the page', 1300, {}, true, { beside: true, width: 650 }],
  ['unless the chat needs the room', 1000, {}, true, { width: 480 }],
  ['a closed column stays closed', 1300, { collapsed: true }, false, { beside: false }],
  ['but not for an opened tab', 1300, { collapsed: true }, true, { beside: true }],
])('%s', (_rule, page, prefs, opened, placement) => {
  expect(placeColumn(page, true, { ...DEFAULT_PREFS, ...prefs }, opened)).toMatchObject(placement);
  expect(placeColumn(page, false, DEFAULT_PREFS, opened).beside).toBe(false);
});

test('the views of the page and the opened tabs keep a width each', () => {
  let prefs = DEFAULT_PREFS;
  const divider = (opened: boolean) =>
    splitDivider(placeColumn(1200, true, prefs, opened), prefs, (next) => (prefs = next), opened);
  // The drag to 1000 stops at 1200 - 520 = 680. The step starts from the undragged half, 600, and
  // gives 584; the reset brings back 600 and leaves 680 alone.
  divider(false).drag(1000);
  divider(true).step(-16);
  expect(prefs).toEqual({ width: 680, collapsed: false, opened: 584 });
  divider(true).reset();
  expect([divider(true).value, divider(false).value]).toEqual([600, 680]);
});

// `opened` may be absent, but null isn't a number.
test.each([
  [null],
  [{ width: '420', collapsed: false }],
  [{ width: 420 }],
  [{ ...DEFAULT_PREFS, opened: null }],
])('%j is no choice of ours', (stored) => expect(isSplitPrefs(stored)).toBe(false));
