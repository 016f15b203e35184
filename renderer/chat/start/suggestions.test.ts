import { expect, test, vi } from 'vitest';
import { sampleSuggestions } from './suggestions.ts';

test.each([
  [false, 'Summarize my to-dos', 6],
  [true, 'Send me a recap every evening', 7],
])('the draw follows its numbers (automations: %s)', (scheduledTasks, second, draws) => {
  const random = vi.fn(() => 0);
  expect(sampleSuggestions(scheduledTasks, random).map(({ text }) => text)).toEqual([
    'Turn my last meeting into a PDF report',
    second,
    'Draft follow-up emails in Gmail',
  ]);
  expect(random).toHaveBeenCalledTimes(draws);
});

test('the highest numbers draw the last suggestion of each capability', () => {
  expect(sampleSuggestions(true, () => 0.999).map(({ id }) => id)).toEqual([
    'save-notes-to-notion',
    'open-commitments',
    'slides-from-today',
  ]);
});
