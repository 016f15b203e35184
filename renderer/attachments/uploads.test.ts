import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import type { FileReference } from '../../main/conversation/message/handed-context.ts';
import type { DeviceFile } from '../../main/files/send-file.ts';
import type { TodoPatch } from '../../main/library/todos/todo.ts';
import { lateFailures } from '../kit/data/late-failures.ts';
import { later, settle } from '../kit/page.fixture.ts';
import { flushRemoval, holdRemoval, REMOVAL_UNDO_MS, undoRemoval } from './held-removal.ts';
import {
  adoptDraft,
  draftKey,
  dropArrived,
  dropUpload,
  followUploads,
  forgetDraft,
  forgetTodoUploads,
  type NewFile,
  resumeUploads,
  retryUpload,
  startUploads,
  storedFilesOf,
  unfinishedUploads,
  uploadsOf,
} from './uploads.ts';

const page = new EventTarget();
const connection = { onLine: true };

beforeEach(() => {
  vi.stubGlobal('window', page);
  vi.stubGlobal('navigator', connection);
  connection.onLine = true;
});
afterEach(forgetTodoUploads);

const file = (name: string): NewFile => ({
  id: name,
  kind: 'device',
  path: `/${name}`,
  name,
  mime: 'x/y',
  bytes: 1,
});
const stored = (name: string): FileReference => ({ id: `stored ${name}`, name, mime: 'x/y', bytes: 1 });
const statuses = (holder: string) => uploadsOf(holder).map(({ id, status }) => `${id} ${status}`);

/** Stores a file when the test says so, and notes what is attached to which to-do. */
function backEnd() {
  const storing = new Map<string, ReturnType<typeof later<FileReference>>>();
  const attached: string[] = [];
  const store = (sent: DeviceFile) => {
    const answer = later<FileReference>();
    storing.set(sent.kind === 'path' ? sent.path.slice(1) : sent.name, answer);
    return answer.promise;
  };
  const api = {
    files: { attachTodo: store, attachSession: (_: string, sent: DeviceFile) => store(sent) },
    library: {
      async updateTodo(id: string, { attach = [] }: TodoPatch) {
        if (id === 'gone') throw new Error('This is no longer in your Noriva.');
        attached.push(...attach.map(({ name }) => `${name} to ${id}`));
      },
    },
  };
  return {
    api,
    attached,
    storing,
    async arrive(name: string) {
      storing.get(name)?.answer(stored(name));
      await settle();
    },
    async lose(name: string) {
      storing.get(name)?.fail(new Error(`Couldn't upload ${name}.`));
      await settle();
    },
  };
}

test('the files of a draft follow it into the to-do, whether they are there already or not', async () => {
  const { api, attached, arrive } = backEnd();
  const draft = draftKey();
  startUploads(api, draft, [file('early'), file('late')]);
  await arrive('early');
  expect([statuses(draft), attached]).toEqual([['early uploaded', 'late uploading'], []]);
  expect(storedFilesOf(draft)).toEqual([stored('early')]);

  adoptDraft(api, draft, 'todo');
  startUploads(api, draft, [file('after')]);
  await arrive('late');
  await arrive('after');
  expect(attached.sort()).toEqual(['after to todo', 'early to todo', 'late to todo']);
  expect([uploadsOf(draft), uploadsOf('todo')]).toEqual([[], []]);
});

test('what was discarded or dropped on its way is attached to nothing', async () => {
  const { api, attached, arrive } = backEnd();
  const draft = draftKey();
  startUploads(api, draft, [file('a')]);
  startUploads(api, 'todo', [file('b')]);
  forgetDraft(draft);
  dropUpload('todo', 'b');
  startUploads(api, draft, [file('c')]);
  await arrive('a');
  await arrive('b');
  expect([attached, uploadsOf(draft), uploadsOf('todo')]).toEqual([[], [], []]);
});

test('a file that was stored but not attached is not sent a second time', async () => {
  const { api, attached, storing, arrive } = backEnd();
  startUploads(api, 'gone', [file('a')]);
  await arrive('a');
  expect(statuses('gone')).toEqual(['a failed']);
  storing.clear();
  retryUpload(api, 'gone', 'a');
  await settle();
  expect([storing.size, attached]).toEqual([0, []]);
});

test('a lost connection is waited for; what failed for another reason is not tried again by itself', async () => {
  const { api, attached, arrive, lose } = backEnd();
  startUploads(api, 'todo', [file('failed'), file('cut off')]);
  await lose('failed');
  connection.onLine = false;
  await lose('cut off');
  expect(statuses('todo')).toEqual(['failed failed', 'cut off offline']);

  page.dispatchEvent(new Event('online'));
  await arrive('cut off');
  expect([attached, statuses('todo')]).toEqual([['cut off to todo'], ['failed failed']]);
});

test('whoever has left the files of a to-do is told of one that fails', async () => {
  const { api, lose } = backEnd();
  const told: string[] = [];
  onTestFinished(lateFailures.add((text) => told.push(text)));
  startUploads(api, 'todo', [file('seen'), file('taken out'), file('unseen')]);
  const leave = followUploads('todo', () => {});
  await lose('seen');
  dropUpload('todo', 'taken out');
  leave();
  await lose('taken out');
  await lose('unseen');
  expect(told).toEqual(["Couldn't upload unseen."]);
});

test('what is still to come goes on in the next page, but for what the core sees to; what failed waits there', async () => {
  const earlier = backEnd();
  startUploads(earlier.api, 'todo', [file('under way'), file('failed'), file('there')]);
  startUploads(earlier.api, 'session:1', [file('to a session')], '1');
  startUploads(earlier.api, draftKey(), [file('of a draft')]);
  await earlier.lose('failed');
  await earlier.arrive('there');
  const left = [...unfinishedUploads.written()];
  forgetTodoUploads();
  expect(unfinishedUploads.has('todo')).toBe(false);

  const { api, attached, storing, arrive } = backEnd();
  for (const [holder, uploads] of left) unfinishedUploads.restore(holder, uploads);
  resumeUploads(api);
  expect([...storing.keys()]).toEqual(['under way']);
  await arrive('under way');
  expect(attached).toEqual(['under way to todo']);
  expect(uploadsOf('todo')).toMatchObject([{ name: 'failed', status: 'failed' }]);
});

test('a file of a session is there once it is stored, and waits to be listed', async () => {
  const { api, attached, arrive } = backEnd();
  startUploads(api, 'session:1', [file('a')], '1');
  await arrive('a');
  expect([statuses('session:1'), attached]).toEqual([['a uploaded'], []]);
  // Whoever opens the session later may have deleted the file elsewhere.
  dropArrived('session:1');
  expect(statuses('session:1')).toEqual([]);
});

test('a removal is written when its time is over, at the next one, or when the page closes', async () => {
  vi.useFakeTimers();
  const written: string[] = [];
  const remove = (name: string) =>
    holdRemoval({ holder: 'todo', file: stored(name), write: async () => written.push(name) });

  remove('taken back');
  undoRemoval();
  remove('a');
  remove('b');
  expect(written).toEqual(['a']);
  vi.advanceTimersByTime(REMOVAL_UNDO_MS);
  expect(written).toEqual(['a', 'b']);
  remove('c');
  page.dispatchEvent(new Event('pagehide'));
  remove('another account’s');
  forgetTodoUploads();
  await flushRemoval();
  expect(written).toEqual(['a', 'b', 'c']);
  vi.useRealTimers();
});
