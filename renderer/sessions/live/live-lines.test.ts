import { expect, test } from 'vitest';
import { partsOf } from './live-lines.ts';

test('what a line names is set apart, without what overlaps or reaches past its text', () => {
  const text = 'Marguerite pays 80 euros';
  const entities = [
    { start: 0, end: 10, type: 'name' },
    { start: 5, end: 15, type: 'name' },
    { start: 16, end: 24, type: 'money' },
    { start: 20, end: 99, type: 'money' },
  ];
  expect(partsOf({ text, entities })).toEqual([
    { text: 'Marguerite', entity: 'name' },
    { text: ' pays ' },
    { text: '80 euros', entity: 'money' },
  ]);
  expect(partsOf({ text })).toEqual([{ text }]);
});
