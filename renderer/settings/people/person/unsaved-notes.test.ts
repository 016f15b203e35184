import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { keepDrafts } from '../../../kit/page/kept-drafts.ts';
import { onLeaving } from '../../../kit/page/last-word.ts';
import { later, settle } from '../../../kit/page.fixture.ts';
import { forgetPersonNotes, leftPersonNotes, savePersonNotes, unsavedPersonNotes } from './unsaved-notes.ts';

const fails = async () => false;
const succeeds = async () => true;
beforeEach(forgetPersonNotes);

test('notes that could not be saved wait for their author, and go once they are', async () => {
  await savePersonNotes('ken', { text: 'Likes tea', over: '' }, fails);
  expect([leftPersonNotes('ken', ''), leftPersonNotes('emma', '')]).toEqual(['Likes tea', undefined]);
  await savePersonNotes('ken', { text: 'Likes tea', over: '' }, succeeds);
  expect(leftPersonNotes('ken', 'Likes tea')).toBeUndefined();
});

test('they never take the place of what was written elsewhere meanwhile', async () => {
  await savePersonNotes('ken', { text: 'Likes tea', over: 'Likes' }, fails);
  // Shown as if it were saved, when the next text is sent.
  await savePersonNotes('ken', { text: 'Likes green tea', over: 'Likes tea' }, fails);
  expect(leftPersonNotes('ken', 'Likes')).toBe('Likes green tea');
  expect(leftPersonNotes('ken', 'Moved to Oslo')).toBe('Moved to Oslo\n\nLikes green tea');
});

test('earlier ones that arrived, though nobody heard so, are not joined to what they have become', async () => {
  const sent: string[] = [];
  const save = (text: string, over: string, send = fails) =>
    savePersonNotes('ken', { text, over }, (saved) => {
      sent.push(saved);
      return send();
    });
  await save('Likes tea', '');
  await save('Likes tea and cake', '');
  // The list was read again.
  await save('Likes tea and cake', 'Likes tea', succeeds);
  expect(sent).toEqual(['Likes tea', 'Likes tea and cake', 'Likes tea and cake']);
});

test('however often they can not be saved, they stand there once', async () => {
  await savePersonNotes('ken', { text: 'Likes tea', over: '' }, fails);
  const both = leftPersonNotes('ken', 'Moved to Oslo') ?? '';
  await savePersonNotes('ken', { text: both, over: 'Moved to Oslo' }, fails);
  expect(leftPersonNotes('ken', 'Moved to Oslo')).toBe('Moved to Oslo\n\nLikes tea');
});

test('what was added to notes on their way is no second text once those have arrived', async () => {
  const answer = later<boolean>();
  const first = savePersonNotes('ken', { text: 'Likes tea', over: '' }, () => answer.promise);
  const then = savePersonNotes('ken', { text: 'Likes tea and cake', over: 'Likes tea' }, () =>
    first.then(fails),
  );
  answer.answer(true);
  await then;
  expect(leftPersonNotes('ken', 'Likes tea')).toBe('Likes tea and cake');
});

test('a save whose answer got lost leaves nothing behind', async () => {
  await savePersonNotes('ken', { text: 'Likes tea', over: '' }, fails);
  expect(leftPersonNotes('ken', 'Likes tea')).toBeUndefined();
  expect(leftPersonNotes('ken', 'Likes coffee')).toBeUndefined();
});

test('what shows already while it is on its way is still there once it was refused', async () => {
  const answer = later<boolean>();
  const saving = savePersonNotes('ken', { text: 'Likes tea', over: '' }, () => answer.promise);
  expect(leftPersonNotes('ken', 'Likes tea')).toBeUndefined();
  answer.answer(false);
  await saving;
  expect(leftPersonNotes('ken', '')).toBe('Likes tea');
});

test('what has failed before outlives a quit amid the next try, which may fail as well', async () => {
  await savePersonNotes('ken', { text: 'Likes tea', over: '' }, fails);
  const answer = later<boolean>();
  const again = savePersonNotes('ken', { text: 'Likes tea', over: '' }, () => answer.promise);
  expect([...unsavedPersonNotes.written()]).toHaveLength(1);
  expect(leftPersonNotes('ken', 'Likes tea')).toBeUndefined();
  answer.answer(false);
  await again;
  expect(leftPersonNotes('ken', '')).toBe('Likes tea');
});

test('a late answer lets go of its own text alone', async () => {
  const answer = later<boolean>();
  const first = savePersonNotes('ken', { text: 'Likes tea', over: '' }, () => answer.promise);
  // After a quit nobody would know that it arrived, and it would come back over newer notes.
  expect([...unsavedPersonNotes.written()]).toEqual([]);
  await savePersonNotes('ken', { text: 'Likes green tea', over: 'Likes tea' }, fails);
  answer.answer(true);
  await first;
  expect(leftPersonNotes('ken', '')).toBe('Likes green tea');
  expect([...unsavedPersonNotes.written()]).toHaveLength(1);
});

test('a sign-in that ends amid a save leaves the notes to their author, unless they have arrived', async () => {
  const answer = later<boolean>();
  const saving = savePersonNotes('ken', { text: 'Likes tea', over: '' }, () => answer.promise);
  unsavedPersonNotes.doubt?.();
  const [[place, draft] = ['', '']] = unsavedPersonNotes.written();
  answer.answer(true);
  await saving;
  expect([...unsavedPersonNotes.written()]).toEqual([]);
  unsavedPersonNotes.restore(place, draft);
  expect(leftPersonNotes('ken', '')).toBe('Likes tea');
});

test.each([
  ['without a connection', false],
  ['with one, since the back end may be out of reach,', true],
])('a save that begins as the page goes %s is left to its author', async (_, onLine) => {
  const page = new EventTarget();
  vi.stubGlobal('window', page);
  vi.stubGlobal('navigator', { onLine });
  const kept: unknown[] = [];
  const keep = async (_place: string, draft: string | null) =>
    void kept.push(draft && JSON.parse(draft).text);
  onTestFinished(keepDrafts({ keep }, unsavedPersonNotes, []));
  onTestFinished(
    onLeaving(
      () => void savePersonNotes('ken', { text: 'Likes tea', over: '' }, () => later<boolean>().promise),
    ),
  );
  page.dispatchEvent(new Event('pagehide'));
  await settle();
  expect(kept).toEqual(['Likes tea']);
});
