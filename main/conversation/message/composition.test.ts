/*
 * Checks the forms that a composition of text, mentions and context takes: Markdown, a view made
 * of text and pills, the items sorted by kind, and the form that is sent again. Small builders
 * make the parts, and a property test covers the spacing of mixed parts.
 */
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import {
  type CompositionPart,
  composedCarried,
  composedView,
  compositionContext,
  compositionMarkdown,
  compositionWords,
} from './composition.ts';
import { composedOf } from './message-envelope.ts';

/**
 * The count is padded to twelve digits, so each small number gives its own id in the shape of a
 * UUID.
 */
const id = (count: number) => `0198c5a0-0000-7000-8000-${String(count).padStart(12, '0')}`;
const attachment = (end: string) => `att_${'a'.repeat(21)}${end}`;
const text = (words: string): CompositionPart => ({ kind: 'text', text: words });
const mention = (count: number): CompositionPart => ({ kind: 'mention', sessionId: id(count) });
const todo = (count: number): CompositionPart => ({ kind: 'context', type: 'todo', id: id(count) });
test('as Markdown, a message begins with its quotes and names what it carries', () => {
  const parts = [text('Thanks '), { ...mention(1), name: 'Codex' }, text(' for this '), todo(2)];
  const quote = { author: 'Claude', text: 'Line one\n\nLine three' };
  const markdown = compositionMarkdown({ parts }, [quote], {});
  // An empty line in a quote keeps its mark but gets no trailing space. The to-do has no title
  // here and falls back to a general word.
  expect(markdown).toBe('> Claude:\n> Line one\n>\n> Line three\n\nThanks @Codex for this [to-do]');

  const named = compositionMarkdown(
    { parts: [mention(1), todo(2), mention(3)] },
    [],
    { [id(1)]: 'Ana' },
    { [id(2)]: 'Buy' },
  );
  expect(named).toBe('@Ana[Buy]@thread');
  // The limit counts whole characters. Each emoji takes two UTF-16 units, so a cut at 4000 units
  // would leave only 2000 of them.
  const long = compositionMarkdown({ parts: [] }, [{ author: 'A', text: '🙂'.repeat(4001) }], {});
  expect(long).toBe(`> A:\n> ${'🙂'.repeat(4000)}…`);
});

describe('the view of a stored composition', () => {
  // The two mentions touch each other and the second touches "there", so a space is added in both
  // places. The words alone leave the pills out and get no double space.
  test('keeps a space between pills and words', () => {
    const view = composedView({ parts: [text('Hi '), mention(1), mention(2), text('there')] });
    expect(view?.words).toBe('Hi there');
    expect(view?.segments.map((segment) => (segment.kind === 'text' ? segment.text : 'pill'))).toEqual([
      'Hi ',
      'pill',
      ' ',
      'pill',
      ' there',
    ]);
  });

  // The quote by B has no text and adds nothing to the opening segment.
  test('begins with the quotes, also where a pill comes first', () => {
    const view = composedView({
      parts: [mention(1)],
      quotes: [{ author: 'A', text: 'Hi' }, { author: 'B' }],
    });
    expect(view?.segments[0]).toEqual({ kind: 'text', text: '> A:\n> Hi\n\n' });
  });

  test('is none without parts, and draws no pill for a file', () => {
    expect([composedView([]), composedView({}), composedView(undefined)]).toEqual([
      undefined,
      undefined,
      undefined,
    ]);
    const file = { kind: 'context', type: 'attachment', id: 'a', bytes: 1 };
    // Neither the file nor the unknown type draws a pill, so the words around them join into one
    // segment with a space between. The file is still listed among the items; the type "toString",
    // a name that plain objects inherit, is not.
    const view = composedView({
      parts: [text('See'), file, { kind: 'context', type: 'toString', id: 'b' }, text('this')],
    });
    expect(view).toStrictEqual({
      words: 'See this',
      segments: [{ kind: 'text', text: 'See this' }],
      mentions: [],
      items: [{ type: 'attachment', id: 'a', bytes: 1 }],
    });
  });

  test('never lets a pill touch a word or another pill', () => {
    // The parts mix empty text, spaces at either end, pills, a file and an unknown kind, so that
    // parts without a pill also fall between two pills.
    const part = fc.oneof(
      fc.constantFrom('', ' ', 'a', ' a', 'a\n', '\uF8F0').map(text),
      fc.constantFrom(
        mention(1),
        todo(1),
        { kind: 'context', type: 'attachment', id: 'a' },
        { kind: 'later' },
      ),
    );
    const quotes = fc.array(fc.constant({ author: 'A', text: 'Hi' }), { maxLength: 1 });
    fc.assert(
      fc.property(fc.array(part), quotes, (parts, quoted) => {
        const drawn = composedView({ parts, quotes: quoted })?.segments.map((segment) => {
          return segment.kind === 'text' ? segment.text : '@';
        });
        // Pills are drawn as "@", which none of the texts contain, so a match means that a pill
        // touches something other than white space. Empty segments are ruled out as well.
        expect(drawn?.join('')).not.toMatch(/@[^\s]|[^\s]@/);
        expect(drawn).not.toContain('');
      }),
    );
  });
});

test('what a message carries is sorted by kind', () => {
  const stored = [
    { ...todo(1), title: 'Buy' },
    todo(2),
    { kind: 'context', type: 'file', id: 'f', title: 'Plan' },
  ];
  const view = composedView({ parts: stored });
  // The first to-do is given alone and again in the full list. A title that wasn't stored becomes
  // an empty one.
  expect(view && composedCarried(view)).toStrictEqual({
    todo: { id: id(1), title: 'Buy' },
    todos: [
      { id: id(1), title: 'Buy' },
      { id: id(2), title: '' },
    ],
    sources: [{ kind: 'file', id: 'f', title: 'Plan' }],
  });
  const file: CompositionPart = { kind: 'context', type: 'attachment', id: attachment('b') };
  expect(compositionContext({ parts: [file] })).toStrictEqual({
    sources: [],
    attachmentIds: [attachment('b')],
  });
  // The outer spaces are trimmed, and the file leaves no space behind, unlike in the view, where
  // words around a file are kept apart.
  expect(compositionWords({ parts: [text(' a'), file, text('b ')] })).toBe('ab');
});

// Names, titles and the quoted author and text are taken off again; the ids are enough to send.
test('a stored composition can be sent again without what was added for showing it', () => {
  const stored = {
    v: 1,
    parts: [
      { ...mention(1), name: 'Ana' },
      { ...todo(2), title: 'Buy' },
    ],
    quotes: [{ sessionId: id(3), messageId: 'm', author: 'A', text: 'Hi' }],
  };
  const sent = { v: 1, parts: [mention(1), todo(2)], quotes: [{ sessionId: id(3), messageId: 'm' }] };
  expect(composedOf(stored)).toStrictEqual(sent);
  // The quotes are a required part: without them the whole composition is refused, not just sent
  // without quotes.
  expect(composedOf({ ...stored, quotes: undefined })).toBeUndefined();
});
