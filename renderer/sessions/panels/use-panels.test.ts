/*
 * Pins the layout that panelMode picks on both sides of each width where it changes, then the
 * order that toggled keeps and what isPanels accepts.
 */
import { expect, test } from 'vitest';
import { isPanels, type PanelId, panelMode, toggled } from './use-panels.ts';

const BOTH: PanelId[] = ['transcript', 'follow-ups'];

// With 360 px a panel and 400 px for the notes, one panel fits from 760 and two from 1120.
test.each([
  [759, BOTH, 'tabs'],
  [759, [], 'tabs'],
  [760, BOTH, 'shared'],
  [760, ['transcript'], 'columns'],
  [760, [], 'columns'],
  [1119, BOTH, 'shared'],
  [1120, BOTH, 'columns'],
] as const)('%i px with %j open are %s', (width, open, mode) => {
  expect(panelMode(width, open)).toBe(mode);
});

test('panels open in their own order, and only a list of them counts as stored', () => {
  expect(toggled(['follow-ups'], 'transcript')).toEqual(BOTH);
  expect(toggled(BOTH, 'transcript')).toEqual(['follow-ups']);
  expect([[], ['transcript'], ['notes'], 'transcript', null].map(isPanels)).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
});
