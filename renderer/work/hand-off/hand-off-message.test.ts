import { expect, it } from 'vitest';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { todo } from '../work.fixture.ts';
import { handOffMessage } from './hand-off-message.ts';

const NOON = new Date(2026, 2, 10, 12);

const line = (text: string, isSourceLine: boolean, author?: string): TranscriptTurn => ({
  text,
  isSourceLine: isSourceLine || undefined,
  author,
});

it('writes out all that a to-do has, and nothing else', () => {
  expect(handOffMessage({ item: todo(), note: ' \n' })).toBe('Do this to-do: Buy rope');
  const source = {
    sessionId: 's',
    title: 'Harbour',
    moment: '4:07',
    excerpt: [line(' We need rope ', true, 'Lena')],
  };
  const subtasks = [todo({ title: 'Measure', due: '2026-03-10', state: 'done' }), todo({ title: 'Order' })];
  expect(
    handOffMessage({ item: todo({ due: '2026-03-11' }), note: 'Blue.\nNot red. ', source }, NOON, subtasks),
  ).toBe(
    [
      'Do this to-do: Buy rope',
      'Blue.\nNot red.',
      'Due: Tomorrow',
      'Subtasks:\n- Measure · Due: Today (done)\n- Order',
      'From “Harbour”, 4:07:\n> Lena: We need rope',
    ].join('\n\n'),
  );
});

it('shortens a long note, so that the rest still fits', () => {
  const item = todo({ due: '2026-03-11' });
  const text = handOffMessage({ item, note: 'Blue. '.repeat(4000) }, NOON, [todo({ title: 'Order' })]);
  expect(text.length).toBeLessThanOrEqual(20_000);
  expect(text.length).toBeGreaterThan(19_990);
  expect(text).toMatch(/^Do this to-do: Buy rope\n\nBlue\. .*…\n\nDue: Tomorrow\n\nSubtasks:\n- Order$/);
});

it.each([
  [13, 7, '4 5 6 7 8 9 10'],
  [13, 1, '1 2 3 4 5 6 7'],
  [13, 13, '7 8 9 10 11 12 13'],
  [13, 0, '1 2 3 4 5 6 7'],
  [3, 3, '1 2 3'],
])('of %i lines around line %i it quotes %s', (length, source, quoted) => {
  const excerpt = Array.from({ length }, (_, index) => line(`${index + 1}`, index + 1 === source));
  const text = handOffMessage({ item: todo(), source: { sessionId: 's', excerpt } });
  expect(text.split('From a session:\n> ')[1]?.replaceAll('\n> ', ' ')).toBe(quoted);
});
