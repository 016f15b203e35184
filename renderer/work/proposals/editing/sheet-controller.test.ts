/*
 * Drives a sheet controller through its public calls and plays the back end by hand. `openSheet`
 * gives the controller a transport that records each edit with its revision and leaves the promise
 * open, so a test decides when an edit is taken or refused and can look at the sheet in between.
 * The expectations then read what is left in the fields, what was sent, and what `gate` or
 * `settle` makes of it.
 */
import { expect, test, vi } from 'vitest';
import type { ProposalEdit } from '../../../../main/library/todos/todo-proposals.ts';
import { later, settle } from '../../../kit/page.fixture.ts';
import { addKey, gate, WHO } from './edit-sheet.ts';
import { createSheetController } from './sheet-controller.ts';

const ADD = addKey('limits');

/** With the limits "a" and "b" at revision 3. The test answers each edit that is sent. */
function openSheet() {
  const sheet = createSheetController();
  const sent: ({ edit: ProposalEdit; rev?: number } & ReturnType<typeof later<number>>)[] = [];
  // Keeping the unanswered promise in `sent` is what makes "on its way" a state that a test can
  // hold: as long as nobody answers `sent[0]`, a second edit must not show up as `sent[1]`.
  sheet.setTransport((edit, rev) => {
    const saving = { edit, rev, ...later<number>() };
    sent.push(saving);
    return saving.promise;
  });
  function read(rev: number, texts: Record<string, string>) {
    const lines = Object.entries(texts).map(([id, text]) => ({ id, text }));
    sheet.dispatch({ type: 'listRead', list: 'limits', lines, rev });
  }
  function write(key: string, text: string) {
    sheet.dispatch({ type: 'type', key, text });
    sheet.dispatch({ type: 'blur', key });
  }
  read(3, { a: 'One', b: 'Two' });
  return { sheet, sent, read, write, field: (key: string) => sheet.get().fields.get(key) };
}

test('edits go one at a time, each with the revision of the one before', async () => {
  const { sheet, sent, write, read, field } = openSheet();
  // Both are left without an edit: " One " trims to the saved "One", and an emptied line falls
  // back to it.
  write('a', ' One ');
  write('a', '');
  expect([sent, field('a')?.draft]).toEqual([[], 'One']);

  write('a', 'First');
  write('b', 'Second ');
  const settled = sheet.settle();
  // Escape goes back to the newest wording that was queued, not to the saved one: "Oops" becomes
  // "Second", although "Two" is still what the proposal holds.
  sheet.dispatch({ type: 'type', key: 'b', text: 'Oops' });
  sheet.dispatch({ type: 'escape', key: 'b' });
  read(3, { a: 'One', b: 'Two' });
  expect([sent.length, field('b')?.draft]).toEqual([1, 'Second']);

  sent[0]?.answer(4);
  await settle();
  expect(sent[1]).toMatchObject({ edit: { setLine: { id: 'b', text: 'Second' } }, rev: 4 });
  // Releasing the list while its edit is still on its way must not undo that edit, so `settle`
  // ends at revision 5.
  sheet.dispatch({ type: 'release', list: 'limits' });
  sent[1]?.answer(5);
  expect(await settled).toEqual({ ok: true, rev: 5 });

  const saved = sheet.get();
  // Revision 4 is older than the known 5 and is ignored; revision 5 brings nothing new. Both must
  // answer the same object, or subscribers would be woken for nothing.
  read(4, { a: 'First', b: 'Two' });
  read(5, { a: 'First', b: 'Second' });
  expect(sheet.get()).toBe(saved);
});

test('a refused line keeps its words and the start back, until it is taken back', async () => {
  const { sheet, sent, write, read, field } = openSheet();
  write('a', 'Too long');
  sent[0]?.fail(new Error('That line is too long.'));
  expect(await sheet.settle()).toEqual({ ok: false, reason: 'error' });

  // The revision advances, but the typed words still differ from the new text, so the error stays.
  // The line "b" is missing from this read and loses its field.
  read(4, { a: 'Changed elsewhere' });
  expect(field('a')).toMatchObject({ draft: 'Too long', error: 'That line is too long.' });
  expect(field('b')).toBeUndefined();
  sheet.dispatch({ type: 'escape', key: 'a' });
  expect([field('a')?.draft, gate(sheet.get())]).toEqual(['Changed elsewhere', { ok: true, rev: 4 }]);
});

test('a new line stays in its field until it is taken', async () => {
  const { sheet, sent, field } = openSheet();
  const add = () => sheet.submit({ type: 'add', list: 'limits', id: 'x-1', text: 'Three' });
  sheet.dispatch({ type: 'type', key: ADD, text: 'Three' });
  expect(gate(sheet.get())).toEqual({ ok: false, reason: 'unsaved' });

  const refused = add();
  sent[0]?.fail(new Error('Quarro API 500'));
  expect(await refused).toBe(false);
  expect(field(ADD)).toMatchObject({ draft: 'Three', error: 'Couldn’t start this. Try again.' });

  const taken = add();
  sent[1]?.answer(4);
  expect(await taken).toBe(true);
  expect(field(ADD)).toMatchObject({ draft: '', error: null });
});

test('a transport that answers at once is heard of once; a newer revision clears its refusal', async () => {
  const { sheet, read, field } = openSheet();
  const listener = vi.fn();
  sheet.subscribe(listener);
  sheet.setTransport(({ by }) => {
    if (by) throw new Error('No.');
    return undefined;
  });
  // The answer arrives while the removal is still being dispatched, so removal and acknowledgement
  // reach the listener as one change. No revision comes back, which leaves the sheet at 3.
  expect(await sheet.submit({ type: 'remove', id: 'b' })).toBe(true);
  expect([listener.mock.calls.length, field('b')]).toEqual([1, undefined]);

  expect(await sheet.submit({ type: 'edit', edit: { by: 'noriva' } })).toBe(false);
  // Reading revision 3 again proves nothing new about the refused choice; only the advance to 4
  // clears it.
  read(3, { a: 'One' });
  expect(field(WHO)?.error).toBe('No.');
  read(4, { a: 'One' });
  expect(field(WHO)?.error).toBeNull();
});
