import { expect, test } from 'vitest';
import { createTranslator } from '../../catalogs/translator.ts';
import { caretThrough, clockAt, mergeNotes, speakerLabel, splice } from './notes-merge.ts';

test.each([
  ['same', 'same', { start: 4, end: 4, insert: '' }],
  ['aaa', 'aaaa', { start: 3, end: 3, insert: 'a' }],
  ['abc', 'abXc', { start: 2, end: 2, insert: 'X' }],
  ['🙂 one', '🙂 two', { start: 2, end: 5, insert: 'two' }],
])('from "%s" to "%s"', (old, next, change) => {
  expect(splice(old, next)).toEqual(change);
});

test.each([
  ['two insertions at one place, mine first', '', 'A', 'B', 'BA'],
  ['changes that stand apart', 'One two.', 'One two. Three.', 'Uno two.', 'Uno two. Three.'],
  ['changes that stand apart, theirs first', 'One two.', '🙂 One two.', 'One two!', '🙂 One two!'],
  [
    'mine, where both change the same words',
    'Keep it. Drop it.',
    'Keep it.',
    'Keep it. Drop all of it.',
    'Keep it. Drop all of it.',
  ],
  ['theirs, where I changed nothing', 'One', 'Two', 'One', 'Two'],
])('merges %s', (_, base, theirs, mine, merged) => {
  expect(mergeNotes(base, theirs, mine)).toBe(merged);
});

test('a caret keeps its place in the words around it', () => {
  const change = { start: 2, end: 4, insert: 'xy🙂' };
  expect([1, 2, 3, 4, 5].map((offset) => caretThrough(offset, change))).toEqual([1, 2, 5, 5, 6]);
});

test('speakers are named in the language of the page', () => {
  const t = createTranslator('ja-JP');
  expect(speakerLabel('Speaker 12', t)).toBe(t('live-meeting.who.speaker', { number: 12 }));
  expect(speakerLabel('You', t)).toBe(t('live-meeting.who.You'));
  expect(['Speaker', 'speaker 2', 'Mika', ''].map((who) => speakerLabel(who, t))).toEqual([
    'Speaker',
    'speaker 2',
    'Mika',
    '',
  ]);
});

test('a moment of the meeting is told by the clock', () => {
  const startedAt = new Date(2026, 0, 5, 14, 59).toISOString();
  expect(clockAt(startedAt, 360_000, 'en-US')).toBe('3:05 PM');
  expect(clockAt('', 0, 'en-US')).toBe('');
});
