/*
 * Runs the memory editor against a fake bridge whose answers are scripted per test, without
 * rendering a screen. The helper open plays the view: it hands over a page, collects the pages and
 * problems that come back, and reads draft and notice from the store. The tests then begin, type
 * and save, remove, or forget, and compare what is left after each step. The last test goes
 * through openMemoryEditing instead, whose drafts live in a map shared by the whole module.
 */
import { expect, test } from 'vitest';
import type { MemoryMutation, MemoryPage, MemorySaved } from '../../../main/library/settings/ai-memory.ts';
import { type Answers, fakeBridge } from '../../kit/page.fixture.ts';
import { createMemoryEditing, forgetMemoryEditing, openMemoryEditing } from './memory-editing.ts';

/**
 * The parts carry no source, so samePart tells them apart by content alone. Without a versionId
 * the page can be shown but not saved on.
 */
function memoryOf(versionId: string | undefined, ...about: string[]): MemoryPage {
  return { state: 'ready', versionId, about: about.map((content) => ({ content })), recent: [], updates: [] };
}

function open(page: MemoryPage, answers: Answers) {
  const { api, callsOf } = fakeBridge(answers);
  // Pages handed to keep are only recorded here. The editor holds on to the page that it took, so
  // a second save builds on it without another show.
  const kept: MemoryPage[] = [];
  const told: string[] = [];
  const editing = createMemoryEditing(api, 'about');
  const show = (shown: MemoryPage) =>
    editing.follow({
      page: shown,
      keep: (next) => kept.push(next),
      tellLate: (problem) => told.push(problem),
    });
  show(page);
  const saves = () => callsOf('account.memory.save').map(([change]) => change as MemoryMutation);
  return {
    editing,
    show,
    kept,
    told,
    saves,
    draft: () => editing.state.get().draft,
    notice: () => editing.state.get().notice,
  };
}

const conflict: MemorySaved = { ok: false, conflict: true };

test('a text typed while the memory changed goes into the newest version', async () => {
  const newest = memoryOf('2', 'new', 'old');
  // Read again at each call, so assigning it later changes what the next save gets.
  let answer: MemorySaved = conflict;
  const { editing, kept, saves, draft, notice } = open(memoryOf('1', 'old'), {
    'account.memory.save': () => answer,
    'account.memory.get': () => newest,
  });
  editing.begin({ content: 'old' });
  editing.type('mine');
  // The conflict makes the editor fetch version 2. It still holds 'old', so the draft fits and is
  // marked 'retry', but it isn't sent again until the user saves.
  await editing.save();
  expect([draft(), notice(), kept]).toEqual([
    { original: { content: 'old' }, content: 'mine', conflict: 'retry' },
    'Memory just changed. Please try again.',
    [newest],
  ]);

  answer = { ok: true, page: memoryOf('3', 'new', 'mine') };
  await editing.save();
  expect(draft()).toBeUndefined();
  expect(saves().at(-1)).toMatchObject({
    baseVersionId: '2',
    parts: [{ content: 'new' }, { content: 'mine' }],
  });
});

test.each([
  ['a new note', undefined],
  ['a passage', { content: 'old' }],
])('%s whose save arrived without an answer is saved, and not added again', async (_what, original) => {
  // What the memory looks like once the first save has arrived: 'mine' stands in place of 'old',
  // or after it for a new note.
  const newest = original ? memoryOf('2', 'mine') : memoryOf('2', 'old', 'mine');
  // The first answer keeps the draft and fetches nothing. The second is a conflict, and the page
  // fetched for it already holds 'mine', so the draft is dropped without a third save.
  const answers = [{ ok: false, conflict: false }, conflict];
  const { editing, saves, draft, notice } = open(memoryOf('1', 'old'), {
    'account.memory.save': () => answers.shift(),
    'account.memory.get': () => newest,
  });
  editing.begin(original);
  editing.type('mine');
  await editing.save();
  expect(draft()?.content).toBe('mine');
  await editing.save();
  expect([draft(), notice(), saves().length]).toEqual([undefined, undefined, 2]);
});

test('a text whose passage is gone stays, also through another edit', async () => {
  const { editing, saves, draft } = open(memoryOf('1', 'old'), {
    'account.memory.save': () => conflict,
    'account.memory.get': () => memoryOf('2', 'rewritten'),
  });
  editing.begin({ content: 'old' });
  editing.type('mine');
  await editing.save();
  expect(draft()?.conflict).toBe('moved');
  // Typing turns any conflict back into 'retry'. The next save finds no 'old' in version 2 and
  // returns to 'moved' before it reaches the bridge, hence still one save.
  editing.type('mine too');
  expect(draft()?.conflict).toBe('retry');
  await editing.save();
  expect([draft()?.conflict, draft()?.content, saves().length]).toEqual(['moved', 'mine too', 1]);
});

test('nothing is written without a version, and a failed write keeps the draft', async () => {
  const { editing, show, saves, draft, notice } = open(memoryOf(undefined, 'old'), {
    'account.memory.save': () => Promise.reject(new Error('Offline')),
  });
  // The missing version stops the removal before the bridge is called, so the rejecting answer
  // plays no part yet.
  await editing.remove({ content: 'old' });
  expect([saves(), notice()]).toEqual([[], 'Memory just changed. Please try again.']);
  show(memoryOf('1', 'old'));
  editing.begin();
  editing.type('note');
  await editing.save();
  expect([draft()?.content, notice(), editing.state.get().busy]).toEqual([
    'note',
    'Couldn’t save your changes. Your draft is still here. Please try again.',
    false,
  ]);
});

test('forgetting in several steps goes on where it stopped, and reports all of them', async () => {
  const steps = [
    { done: false, cursor: 'a', unattributed: 2 },
    { done: false, cursor: 'b', unattributed: 1, failure: 'unavailable' },
    new Error('Offline'),
    { done: true, cursor: null, unattributed: 0 },
    { done: true, cursor: null, unattributed: 0 },
  ];
  const cursors: unknown[] = [];
  const { editing, notice } = open(memoryOf('1'), {
    'account.memory.forget': (cursor: unknown) => {
      // push returns the new length, so the first call takes step 0, and the cursor of each call
      // is recorded on the way.
      const step = steps[cursors.push(cursor) - 1];
      if (step instanceof Error) throw step;
      return step;
    },
  });
  const said: unknown[] = [];
  for (const _ of steps) {
    await editing.forget();
    said.push([notice(), editing.state.get().paused]);
  }
  // The second step fails but brings cursor 'b' and one more note, and both are kept. The third
  // brings nothing, so the fourth call starts from 'b' again.
  const failed = ['Couldn’t finish forgetting. Try again to carry on.', false];
  expect(said).toEqual([
    ['Noriva cleared eight pages of older memory. There is more to go.', true],
    failed,
    failed,
    [expect.stringMatching(/^Forgotten. 3 older notes/), false],
    ['Forgotten.', false],
  ]);
  // Finishing reports 2 + 1 + 0 = 3 notes and then resets cursor and count. That is why the fifth
  // call starts without a cursor and its notice names no notes.
  expect(cursors).toEqual([undefined, 'a', 'b', 'b', undefined]);
});

test('whoever leaves the view meanwhile is told what was not forgotten', async () => {
  const steps = [
    { done: false, cursor: 'a', unattributed: 0 },
    { done: true, cursor: null, unattributed: 0 },
  ];
  const { editing, told } = open(memoryOf('1', 'old'), {
    'account.memory.forget': () => steps.shift(),
    'account.memory.save': () => ({ ok: false, conflict: false }),
  });
  await editing.forget();
  await editing.forget();
  await editing.remove({ content: 'old' });
  // Three actions, two messages: the pause and the failed save are told, while the forgetting that
  // finishes between them only sets the notice.
  expect(told).toEqual([
    'Noriva cleared eight pages of older memory. There is more to go.',
    expect.stringMatching(/^Couldn’t save your changes/),
  ]);
});

test('while a passage is changed, forgetting is not offered to go on', async () => {
  const { editing } = open(memoryOf('1', 'old'), {
    'account.memory.forget': () => ({ done: false, cursor: 'a', unattributed: 0 }),
  });
  await editing.forget();
  expect(editing.state.get().paused).toBe(true);
  // Not awaited: busy is set and the pause cleared before the save is even sent, and that moment
  // is what counts here.
  void editing.remove({ content: 'old' });
  expect(editing.state.get()).toMatchObject({ busy: true, paused: false });
});

test('a passage that is being written stays while its author is elsewhere, until it is given up or the account leaves', () => {
  // The map outlives a single test, so it is emptied first.
  forgetMemoryEditing();
  const { api } = fakeBridge();
  // Opens the view anew each time, and gets the earlier editor back only while that one has a
  // draft.
  const written = () => openMemoryEditing(api, 'about').state.get().draft?.content;
  const editing = openMemoryEditing(api, 'about');
  editing.begin();
  editing.type('Prefers trains');
  expect([written(), openMemoryEditing(api, 'recent').state.get().draft]).toEqual([
    'Prefers trains',
    undefined,
  ]);
  forgetMemoryEditing();
  expect(written()).toBeUndefined();
});
