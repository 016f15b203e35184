/*
 * Checks that an agent's steps land between the right paragraphs of a reply, that code blocks stay
 * whole, and that the walk from a step to its outer ones is bounded.
 */
import { expect, test } from 'vitest';
import { cutPoints, type FlowItem, turnFlow } from './turn-flow.ts';

/** Texts as they are, items as their ids. */
function flow(text: string, items: FlowItem[]) {
  return turnFlow(text, items).map((part) =>
    part.kind === 'text' ? part.text : part.items.map(({ id }) => id),
  );
}

test('steps stand between the paragraphs that they happened in', () => {
  const text = 'I look first.\n\nThen I write.\n\n  indented\n';
  const at = (id: string, words: string, parentId?: string) => ({
    id,
    parentId,
    replyAt: text.indexOf(words),
  });
  // `look` is at 2 and `first` at 7, so both steps move to the blank line at 14, where they keep
  // their input order. `inside` takes the place of its parent `read`, not its own.
  const items = [
    at('write', 'write'),
    at('read', 'look'),
    at('inside', 'indented', 'read'),
    { id: 'begin' },
    at('list', 'first'),
  ];
  expect(flow(text, items)).toEqual([
    ['begin'],
    'I look first.',
    ['read', 'inside', 'list'],
    'Then I write.',
    ['write'],
    '  indented',
  ]);
  // A place beyond the end of the text falls back to the last cut, here 0.
  expect(flow('', [{ id: 'a' }, { id: 'b', replyAt: 9 }])).toEqual([['a', 'b']]);
});

test('a code block is never cut, even one that nobody closed', () => {
  const closed = 'a\n\n```\nb\n\nc\n```\n\nd';
  expect(cutPoints(closed)).toEqual([0, 2, closed.lastIndexOf('\n'), closed.length]);
  const open = 'a\n\n~~~\nb\n\nc';
  expect(cutPoints(open)).toEqual([0, 2, open.length]);
});

test('steps inside steps are followed outwards so far, and in circles not for ever', () => {
  // From step 0, 32 hops reach step 32, whose place is 0, so it stands before the text. Step 1
  // stops at 33, whose place 5 puts it after.
  const chain = Array.from({ length: 40 }, (_, depth) => ({
    id: `${depth}`,
    parentId: `${depth + 1}`,
    replyAt: depth === 32 ? 0 : 5,
  }));
  expect(flow('text', chain)[0]).toEqual(['0']);
  expect(
    flow('text', [
      { id: 'a', parentId: 'b' },
      { id: 'b', parentId: 'a' },
    ]),
  ).toEqual([['a', 'b'], 'text']);
});
