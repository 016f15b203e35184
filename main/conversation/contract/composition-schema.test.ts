/*
 * Holds MessageCompositionSchema to the messages it reports and the values it refuses. Small
 * builders make the parts, and issues() wraps them into a whole composition and returns just the
 * messages of what failed. One table compares those messages exactly, the next asks only for some
 * refusal, and the last test reads the parsed value itself.
 */
import { describe, expect, test } from 'vitest';
import type { CompositionPart } from '../message/composition.ts';
import { MessageCompositionSchema } from './composition-schema.ts';
import { COMPOSITION_LIMITS } from './limits.ts';

/**
 * Padding to twelve digits gives the form of a version 7 UUID: 1 ends in 000000000001.
 */
const id = (count: number) => `0198c5a0-0000-7000-8000-${String(count).padStart(12, '0')}`;
const attachment = (end: string) => `att_${'a'.repeat(21)}${end}`;
const text = (words: string): CompositionPart => ({ kind: 'text', text: words });
const mention = (count: number): CompositionPart => ({ kind: 'mention', sessionId: id(count) });
const todo = (count: number): CompositionPart => ({ kind: 'context', type: 'todo', id: id(count) });
const many = (count: number, part: (at: number) => CompositionPart) =>
  Array.from({ length: count }, (_, at) => part(at));

/** The texts of what is wrong; none for a composition that may go. */
function issues(parts: unknown[], quotes: unknown[] = [], more = {}): string[] {
  // A successful parse has no error, so the fallback turns success into an empty list that toEqual
  // can compare.
  return (
    MessageCompositionSchema.safeParse({ v: 1, parts, quotes, ...more }).error?.issues.map(
      ({ message }) => message,
    ) ?? []
  );
}

describe('the check of a composition', () => {
  // Each row holds a name, the expected messages, the parts and perhaps quotes. Messages stand in
  // the order of the rules in brokenRules, so reordering those breaks the row with several faults.
  // The full text of emoji has 64000 UTF-16 units but 32000 code points, and so passes.
  test.each<[string, string[], unknown[], unknown[]?]>([
    ['nothing', ['say something or add context'], []],
    ['blanks alone', ['say something or add context'], [text('  ')]],
    ['a mention alone', [], [mention(1)]],
    ['one recipient six times', [], many(6, () => mention(1))],
    ['six recipients', ['at most 5 recipients'], many(6, mention)],
    ['eleven to-dos', ['at most 10 to-dos'], many(11, todo)],
    [
      'one id as session and file',
      [],
      ['session', 'file'].map((type) => ({ kind: 'context', type, id: id(1) })),
    ],
    [
      'one file in two cases',
      ['each context once'],
      ['b', 'B'].map((end) => ({ kind: 'context', type: 'attachment', id: attachment(end) })),
    ],
    ['an id of another type', ['not an id of its type'], [{ ...todo(1), id: attachment('b') }]],
    ['all the words there is room for', [], [text('🙂'.repeat(COMPOSITION_LIMITS.textChars))]],
    [
      'one more',
      ['at most 32000 code points of words'],
      [text('a'.repeat(COMPOSITION_LIMITS.textChars + 1))],
    ],
    [
      'several faults',
      ['at most 5 recipients', 'each quote once'],
      many(6, mention),
      [1, 1].map(() => ({ sessionId: id(1), messageId: 'm' })),
    ],
  ])('of %s says %j', (_, messages, parts, quotes) => {
    expect(issues(parts, quotes)).toEqual(messages);
  });

  // These faults are refused by the shape checks, so the rows ask only for some issue and not for
  // its wording. The 51 emoji make 102 UTF-16 units, over the 100 of a message id.
  test.each([
    ['upper-case ids', [{ ...mention(1), sessionId: id(1).replace('c5a0', 'C5A0') }], []],
    ['a text of NUL characters', [text('\0')], []],
    ['a field too many', [{ ...text('a'), bold: true }], []],
    ['an empty version', [text('a')], [{ sessionId: id(1), messageId: 'm', version: '' }]],
    ['an emoji too many', [text('a')], [{ sessionId: id(1), messageId: '🙂'.repeat(51) }]],
  ])('refuses %s', (_, parts, quotes) => {
    expect(issues(parts, quotes)).not.toEqual([]);
  });

  // Uses parse because the cleaned copy matters here, not just whether the input passes.
  test('takes NUL characters out', () => {
    expect(MessageCompositionSchema.parse({ v: 1, parts: [text('a\0b')], quotes: [] }).parts).toEqual([
      text('ab'),
    ]);
  });
});
