import { expect, test } from 'vitest';
import { type About, aboutBack, aboutSaid, backTo } from './way-back.ts';

const onShow = () => {};
const about = (kind: About['item']['kind'], schedule?: string): About => ({
  item: { kind, title: 'Harbour' },
  schedule,
  onShow,
});

test.each([
  ['todo', undefined, 'From To Do', 'To Do'],
  ['automation', undefined, 'Automation', 'Automation'],
  ['automation', 'Daily at 9', 'Automation · Daily at 9', 'Automation · Daily at 9'],
  ['session', undefined, 'About Harbour', 'Harbour'],
  ['file', undefined, 'About Harbour', 'Harbour'],
] as const)(
  'a conversation about a %s (%s) says "%s" and leads back to "%s"',
  (kind, schedule, said, place) => {
    expect(aboutSaid(about(kind, schedule))).toBe(said);
    expect(aboutBack(about(kind, schedule))).toMatchObject({
      place,
      label: said,
      hint: 'Show Harbour',
      onBack: onShow,
    });
  },
);

test('the way back to a place names the keys for it', () => {
  expect(backTo('Files', onShow)).toMatchObject({ label: 'Back to Files', hint: 'Back to Files (⌘[)' });
});
