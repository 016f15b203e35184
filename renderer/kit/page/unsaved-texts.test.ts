import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createOptimisticChanges } from '../data/optimistic-changes.ts';
import { leaveAccount } from '../data/same-account.ts';
import { createWriteLanes } from '../data/write-lanes.ts';
import { later, settle } from '../page.fixture.ts';
import { keepDrafts } from './kept-drafts.ts';
import { onLeaving } from './last-word.ts';
import { createUnsavedTexts } from './unsaved-texts.ts';

const { kind, forget, save, write, left } = createUnsavedTexts('notes');

const fails = async () => false;
const succeeds = async () => true;
beforeEach(forget);

test('notes that could not be saved wait for their author, and go once they are', async () => {
  await save('ken', { text: 'Likes tea', over: '' }, fails);
  expect([left('ken', ''), left('emma', '')]).toEqual(['Likes tea', undefined]);
  await save('ken', { text: 'Likes tea', over: '' }, succeeds);
  expect(left('ken', 'Likes tea')).toBeUndefined();
});

test('they never take the place of what was written elsewhere meanwhile', async () => {
  await save('ken', { text: 'Likes tea', over: 'Likes' }, fails);
  // Shown as if it were saved, when the next text is sent.
  await save('ken', { text: 'Likes green tea', over: 'Likes tea' }, fails);
  expect(left('ken', 'Likes')).toBe('Likes green tea');
  expect(left('ken', 'Moved to Oslo')).toBe('Moved to Oslo\n\nLikes green tea');
});

test('earlier ones that arrived, though nobody heard so, are not joined to what they have become', async () => {
  const sent: string[] = [];
  const saveOver = (over: string, text: string, send = fails) =>
    save('ken', { text, over }, (saved) => {
      sent.push(saved);
      return send();
    });
  await saveOver('', 'Likes tea');
  await saveOver('', 'Likes tea and cake');
  // The list was read again.
  await saveOver('Likes tea', 'Likes tea and cake', succeeds);
  expect(sent).toEqual(['Likes tea', 'Likes tea and cake', 'Likes tea and cake']);
});

test('however often they can not be saved, they stand there once', async () => {
  await save('ken', { text: 'Likes tea', over: '' }, fails);
  const both = left('ken', 'Moved to Oslo') ?? '';
  await save('ken', { text: both, over: 'Moved to Oslo' }, fails);
  expect(left('ken', 'Moved to Oslo')).toBe('Moved to Oslo\n\nLikes tea');
});

test('what was added to notes on their way is no second text once those have arrived', async () => {
  const answer = later<boolean>();
  const first = save('ken', { text: 'Likes tea', over: '' }, () => answer.promise);
  const then = save('ken', { text: 'Likes tea and cake', over: 'Likes tea' }, () => first.then(fails));
  answer.answer(true);
  await then;
  expect(left('ken', 'Likes tea')).toBe('Likes tea and cake');
});

test('a save whose answer got lost leaves nothing behind', async () => {
  await save('ken', { text: 'Likes tea', over: '' }, fails);
  expect(left('ken', 'Likes tea')).toBeUndefined();
  expect(left('ken', 'Likes coffee')).toBeUndefined();
});

test('what shows already while it is on its way is still there once it was refused', async () => {
  const answer = later<boolean>();
  const saving = save('ken', { text: 'Likes tea', over: '' }, () => answer.promise);
  expect(left('ken', 'Likes tea')).toBeUndefined();
  answer.answer(false);
  await saving;
  expect(left('ken', '')).toBe('Likes tea');
});

test('what has failed before outlives a quit amid the next try, which may fail as well', async () => {
  await save('ken', { text: 'Likes tea', over: '' }, fails);
  const answer = later<boolean>();
  const again = save('ken', { text: 'Likes tea', over: '' }, () => answer.promise);
  expect([...kind.written()]).toHaveLength(1);
  expect(left('ken', 'Likes tea')).toBeUndefined();
  answer.answer(false);
  await again;
  expect(left('ken', '')).toBe('Likes tea');
});

test('a late answer lets go of its own text alone', async () => {
  const answer = later<boolean>();
  const first = save('ken', { text: 'Likes tea', over: '' }, () => answer.promise);
  await save('ken', { text: 'Likes green tea', over: 'Likes tea' }, fails);
  answer.answer(true);
  await first;
  expect(left('ken', '')).toBe('Likes green tea');
  expect([...kind.written()]).toHaveLength(1);
});

test("an answer that comes after a sign-out says nothing of the next account's text", async () => {
  const answer = later<boolean>();
  const saving = save('chat', { text: 'Answer in French.', over: '' }, () => answer.promise);
  leaveAccount();
  forget();
  write('chat', { text: 'Answer briefly, please.', over: 'Answer briefly.' });
  answer.answer(true);
  await saving;
  expect(left('chat', 'Answer briefly.')).toBe('Answer briefly, please.');
});

test('a text that is on its way as its page ends is left to the next one, as is one that leaves only then', async () => {
  const page = new EventTarget();
  vi.stubGlobal('window', page);
  const kept = new Map<string, string>();
  const keep = async (place: string, draft: string | null) =>
    void (draft === null ? kept.delete(place) : kept.set(place, draft));
  const stop = keepDrafts({ keep }, kind, []);
  const saveLate = (id: string) =>
    void save(id, { text: 'Likes tea', over: '' }, () => later<boolean>().promise);
  saveLate('ken');
  onTestFinished(onLeaving(() => saveLate('emma')));
  page.dispatchEvent(new Event('pagehide'));
  await settle();
  stop();
  forget();

  onTestFinished(keepDrafts({ keep }, kind, [...kept]));
  expect(['ken', 'emma'].map((id) => left(id, ''))).toEqual(['Likes tea', 'Likes tea']);
});

test('the words from before are saved again over others that may arrive, and not over refused ones', async () => {
  const sent: string[] = [];
  const back = () =>
    save('ken', { text: 'Likes tea', over: 'Likes tea' }, async (text) => {
      sent.push(text);
      return true;
    });
  void save('ken', { text: 'Likes cake', over: 'Likes tea' }, () => later<boolean>().promise);
  await back();
  await save('ken', { text: 'Likes cake', over: 'Likes tea' }, succeeds);
  await back();
  expect(sent).toHaveLength(2);
  await save('ken', { text: 'Likes cake', over: 'Likes tea' }, fails);
  await back();
  expect(sent).toHaveLength(2);
  expect(left('ken', 'Likes tea')).toBeUndefined();
});

test('what is written while the text before it is being saved stays', async () => {
  const answer = later<boolean>();
  const saving = save('chat', { text: 'Answer briefly.', over: '' }, () => answer.promise);
  write('chat', { text: 'Answer briefly, in French.', over: 'Answer briefly.' });
  answer.answer(true);
  await saving;
  expect(left('chat', 'Answer briefly.')).toBe('Answer briefly, in French.');
});

test('a text whose screen is gone when it is refused waits for its author', async () => {
  const answer = later<void>();
  const screen = createOptimisticChanges({
    lanes: createWriteLanes(),
    accept() {},
    show() {},
    tellLate() {},
  });
  screen.open();
  const saving = save('chat', { text: 'Answer briefly.', over: '' }, () =>
    screen.mutate({ change: (texts) => texts, send: () => answer.promise, failed: 'Not saved' }),
  );
  screen.close();
  answer.fail(new Error('offline'));
  await saving;
  expect(left('chat', '')).toBe('Answer briefly.');
});

test.each([
  ['notes that were refused', '{"text":"Likes tea","over":"Likes","hasFailed":true}', 'Likes tea'],
  ['own notes', '{"text":"Likes tea","over":"Likes"}', 'Likes tea'],
  ['instructions', 'Likes tea', 'Likes tea'],
  ['instructions that read like a record', '{"tea": 1}', '{"tea": 1}'],
])('earlier versions kept %s as %s', (_, kept, text) => {
  kind.restore('ken', kept);
  expect(left('ken', 'Likes')).toBe(text);
});
