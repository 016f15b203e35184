import fc from 'fast-check';
import { expect, test } from 'vitest';
import { createHandClock } from '../../../main/base/fixtures/hand-clock.fixture.ts';
import { createRevisions } from '../../../main/live/notes/revisions.ts';
import { createNotesEditor } from './notes-editor.ts';

/** The editor and the core's revisions, with each message on its way until it is let through. */
function setUp(first = 'Agenda: ') {
  const clock = createHandClock();
  const field = { value: '', selectionStart: 0, selectionEnd: 0 };
  const revisions = createRevisions();
  const up: { baseRev: number; text: string }[] = [];
  const down: [rev: number, text: string][] = [];
  const editor = createNotesEditor({ send: (edit) => up.push(edit), schedule: clock.schedule, most: 1_000 });
  let saved = '';
  let rev = 0;

  function save(text: string, by?: string): void {
    saved = text;
    revisions.add(++rev, text, by);
    down.push([rev, text]);
  }
  function reachCore(): void {
    const edit = up.shift();
    if (edit && edit.text !== saved) save(revisions.merged(edit.baseRev, edit.text, 'panel'), 'panel');
  }
  function reachPage(): void {
    const notes = down.shift();
    if (notes) editor.receive('meeting', ...notes);
  }
  function type(text: string, deleting = 0): void {
    const { value, selectionStart } = field;
    field.value = value.slice(0, selectionStart - deleting) + text + value.slice(selectionStart);
    field.selectionStart += text.length - deleting;
    editor.typed();
  }
  function rest(): void {
    while (clock.untilNext() !== undefined || up.length + down.length > 0) {
      reachCore();
      reachPage();
      clock.pass(100);
    }
  }

  editor.attach(field);
  save(first);
  reachPage();
  field.selectionStart = first.length;
  return { clock, field, editor, up, save, saved: () => saved, reachCore, reachPage, type, rest };
}

test('a burst of keys is one edit, 100 ms after the last', () => {
  const { clock, type, up } = setUp();
  for (const key of 'abc') {
    type(key);
    clock.pass(50);
  }
  expect(up).toEqual([]);
  clock.pass(50);
  expect(up).toMatchObject([{ baseRev: 1, text: 'Agenda: abc' }]);
});

const STEPS = [
  'type',
  'delete',
  'send',
  'reachCore',
  'reachPage',
  'other',
  'quote',
  'compose',
  'confirm',
] as const;
type Order = (typeof STEPS)[number][];

test('whatever overtakes what, typing and the changes of others each stand there once', () => {
  const steps = fc.array(fc.constantFrom(...STEPS), { maxLength: 80, size: 'max' });
  const sentTwice: Order = ['type', 'other', 'send', 'reachPage', 'send', 'type', 'other', 'send'];
  const examples: [Order][] = [
    [[...sentTwice, 'delete', 'send', 'type', 'send', 'delete']],
    [Array.from({ length: 30 }, (): Order => ['type', 'send', 'other']).flat()],
  ];
  fc.assert(
    fc.property(steps, (order) => {
      const notes = setUp();
      let [typed, others, quotes] = ['', '', ''];
      for (const [place, step] of order.entries()) {
        const word = String.fromCodePoint(0x4e00 + place);
        if (step === 'type') {
          typed += word;
          notes.type(word);
        } else if (step === 'delete') {
          if (typed) notes.type('', 1);
          typed = typed.slice(0, -1);
        } else if (step === 'quote') {
          quotes += word;
          notes.save(notes.saved() + word);
        } else if (step === 'other') {
          others = word + others;
          notes.save(word + notes.saved(), 'window');
        } else if (step === 'send') notes.clock.pass(100);
        else if (step === 'compose') notes.editor.compositionStarted();
        else if (step === 'confirm') notes.editor.compositionEnded();
        else notes[step]();
      }
      notes.editor.compositionEnded();
      notes.rest();
      expect([notes.field.value, notes.saved()]).toEqual(Array(2).fill(`${others}Agenda: ${typed}${quotes}`));
    }),
    { seed: 20, numRuns: 1_000, examples },
  );
});

test('a word that an input method composes stands still until it is confirmed', () => {
  const { editor, type, save, reachPage, field, rest } = setUp();
  editor.compositionStarted();
  type('かいぎ');
  save('The Agenda: ');
  reachPage();
  expect(field.value).toBe('Agenda: かいぎ');
  type('会議', 3);
  editor.compositionEnded();
  expect(field.value).toBe('Agenda: 会議');
  rest();
  expect(field).toMatchObject({ value: 'The Agenda: 会議', selectionStart: 14 });
});

test('what was sent and then deleted stays deleted, also when the meeting ends at once', () => {
  const { editor, type, reachCore, saved, field, rest } = setUp();
  type('oops');
  editor.send();
  type('', 4);
  editor.send();
  reachCore();
  reachCore();
  expect(saved()).toBe('Agenda: ');
  rest();
  expect(field.value).toBe('Agenda: ');
});

test('the caret stays behind an emoji when text comes in front, and older notes change nothing', () => {
  const { editor, field, save, reachPage } = setUp('🚢 sails');
  field.selectionStart = 2;
  save('🌊 The 🚢 sails');
  reachPage();
  editor.receive('meeting', 1, '🚢 sails');
  expect([field.value.slice(0, field.selectionStart), field.value.slice(field.selectionEnd)]).toEqual([
    '🌊 The 🚢',
    ' sails',
  ]);
});
