/*
 * Drives the field model through a small owner that stores reported text and pill ids. Each act is
 * followed by a drawing of what the owner then holds, since only a drawing moves the model on to
 * the new document. Results are compared as one string that shows text, pills and caret together.
 */
import { expect, test } from 'vitest';
import { ALL_MARKS, idOf } from '../draft/pill-marks.ts';
import { createFieldModel } from './field-model.ts';
import type { InlinePill } from './inline-pill.ts';

/** A field with an owner that keeps what it is told. */
function ownedField(text = '') {
  const owner = { text, ids: new Set<string>(), locked: false, time: 0 };
  const model = createFieldModel({
    report: (edit) => (owner.text = edit.text),
    isLocked: () => owner.locked,
    now: () => owner.time,
  });
  const pill = (id: string): InlinePill => ({
    id,
    key: id,
    label: id,
    content: id,
    remove: () => owner.ids.delete(id),
    restore: () => owner.ids.add(id),
  });

  /** Does something, draws, and answers the owner's text with pills in brackets and the caret as a bar. */
  function after(act: () => unknown): string {
    act();
    const given = { text: owner.text, mentions: [], items: [...owner.ids].map(pill) };
    model.drawn(model.documentFor(given), given);
    const at = model.caret();
    return `${owner.text.slice(0, at)}|${owner.text.slice(at)}`.replace(
      ALL_MARKS,
      (mark) => `[${idOf(mark)}]`,
    );
  }
  const type = (typed: string) => after(() => model.edit(model.caret(), model.caret(), typed, 'type'));
  // The first drawing puts the caret at the end and records no history; from then on, a change
  // from outside becomes a step.
  after(() => {});
  return { owner, model, after, type };
}

test('typing is one step of history until it pauses or breaks the line', () => {
  const { owner, model, after, type } = ownedField();
  for (const [pause, typed] of [
    [0, 'a'],
    [999, 'b'],
    [1000, 'c'],
    [0, '\n'],
    [0, 'd'],
  ] as const) {
    owner.time += pause;
    type(typed);
  }
  // "b" comes 999 ms after "a" and joins its step; "c" comes a full 1000 ms later and starts
  // another. The line break stands alone, so "d" starts a fourth step, and the fifth undo finds
  // nothing left.
  expect([1, 2, 3, 4, 5].map(() => after(model.undo))).toEqual(['abc\n|', 'abc|', 'ab|', '|', '|']);
  expect(after(model.redo)).toBe('ab|');
  // A new edit empties the redo list, so the redo below changes nothing.
  type('x');
  expect(after(model.redo)).toBe('abx|');
});

test('pills come and go with the history, whoever put them there', () => {
  const { owner, model, after } = ownedField('ab');
  model.select([1, 1]);
  expect(after(() => owner.ids.add('p'))).toBe('a[p]|b');
  // Taking out two characters before the target shifts it from 3 to 1, and the caret ends behind
  // the moved words, at 1 + 2.
  expect(after(() => model.move([0, 2], 3))).toBe('ba[p]|');
  expect([after(() => model.edit(2, 3, '', 'type')), owner.ids.size]).toEqual(['ba|', 0]);
  expect([after(model.undo), owner.ids.size]).toEqual(['ba|[p]', 1]);

  // The owner clears itself here without a report from the model, yet the drawing records the
  // earlier state, so undo restores the pill too.
  expect(after(() => Object.assign(owner, { text: '', ids: new Set() }))).toBe('|');
  expect([after(model.undo), owner.ids.size]).toEqual(['ba|[p]', 1]);
  after(model.undo);
  expect([after(model.undo), owner.ids.size]).toEqual(['a|b', 0]);
});

test('pasted text brings no pills and no carriage returns, and a locked field takes nothing', () => {
  const { owner, model, after, type } = ownedField();
  expect(after(() => model.edit(0, 0, 'a\uE100\uE000\r\nb', 'paste'))).toBe('a\nb|');
  owner.locked = true;
  expect([type('x'), after(model.undo)]).toEqual(['a\nb|', 'a\nb|']);
});

test.each([
  ['in its place', 'ab', 'a語b', 'a語|b', 'ab'],
  ['in its place below words that came back', 'new\nab', 'a語b', 'new\na語|b', 'new\nab'],
  ['over what it replaced', 'ab!', '語b', '語|b!', 'ab!'],
  ['at the end when its place is gone', 'new', 'a語b', 'new語|', 'new'],
  ['nowhere when it was dropped', 'ab', 'ab', 'ab|', 'ab'],
])("an input method's word lands %s", (_, meanwhile, read, landed, undone) => {
  const { owner, model, after } = ownedField('ab');
  // The owner's text changes while the word is still being composed from "ab".
  after(() => (owner.text = meanwhile));
  expect(after(() => model.composed('ab', read, 2))).toBe(landed);
  expect(after(model.undo).replace('|', '')).toBe(undone);
});

test.each([
  ['below words that came back meanwhile', { text: 'new' }, 'new\n語|'],
  ['before a pill that did', { ids: new Set('p') }, '語|[p]'],
])("an input method's first word lands %s", (_, meanwhile, landed) => {
  // The base is empty here, so no words around the new one tell its place.
  const { owner, model, after } = ownedField();
  after(() => Object.assign(owner, meanwhile));
  expect(after(() => model.composed('', '語', 1))).toBe(landed);
});
