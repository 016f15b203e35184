/*
 * Checks the batch runner, the wording of its failures, and the reports that follow the writes of
 * to-dos. The batch tests bring their own write function; the last test runs the real writes
 * against a fake bridge and reads the calls that it recorded.
 */
import { expect, it, test } from 'vitest';
import { fakeBridge } from '../../kit/page.fixture.ts';
import { todo } from '../todos.fixture.ts';
import { batchFailure, runBatch } from './batch.ts';
import { deleteTodo, setTodoDone } from './todo-writes.ts';

test('a batch tries each one once, four at a time, and counts what failed', async () => {
  const ids = Array.from({ length: 10 }, (_, place) => `${place}`);
  const tried: string[] = [];
  let [running, most] = [0, 0];
  const result = await runBatch(ids, async (id) => {
    tried.push(id);
    // Each write counts itself in before the await and out after it, so `most` ends as the highest
    // number in flight at once.
    most = Math.max(most, ++running);
    await Promise.resolve();
    running--;
    if (id === '2') throw new Error('Quarro API 500');
    // Three of ten fail, which leaves 7 done. The error that is kept is that of '4', not that of
    // '2', which failed before it.
    if (id === '4' || id === '6') throw new Error(`No ${id}.`);
  });
  expect(result).toEqual({ done: 7, failed: 3, error: 'No 4.' });
  expect(tried).toEqual(ids);
  expect(most).toBe(4);
  // This write would fail if it were called, so `failed: 0` shows that an empty batch calls
  // nothing.
  expect(await runBatch([], () => Promise.reject())).toEqual({ done: 0, failed: 0 });
});

// The columns are kind, failed, count, expected text and the reason given. The reason is shown
// where 2 of 2 failed, but not where 1 of 2 did.
it.each([
  ['update', 0, 3, undefined],
  ['update', 3, 3, 'Couldn’t update 3 to-dos. Check your connection and try again.'],
  ['delete', 1, 1, 'Couldn’t delete 1 to-do. Check your connection and try again.'],
  ['delete', 1, 3, '1 of 3 to-dos couldn’t be changed. Try again.'],
  ['update', 2, 2, 'This item cannot be changed here.', 'This item cannot be changed here.'],
  ['update', 1, 2, '1 of 2 to-dos couldn’t be changed. Try again.', 'This item cannot be changed here.'],
] as const)('%s: %i of %i failed', (kind, failed, count, text, reason?: string) => {
  expect(batchFailure(kind, failed, count, reason)).toBe(text);
});

test('completing and deleting are reported once they are written, and only then', async () => {
  const { api, calls } = fakeBridge({
    'library.setTodoDone': () => undefined,
    'library.deleteTodo': (id: string) => {
      if (id === 'gone') throw new Error('This is no longer in your Noriva.');
    },
    'coreUsage.context': () => 'account',
    'productAnalytics.capture': () => undefined,
  });
  const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
  // Ten days of age fall into '7_30d', a due day before today makes it overdue, and an unlisted
  // `extractedBy` becomes 'unknown'.
  const old = todo('old', {
    createdAt: daysAgo(10),
    due: daysAgo(1).slice(0, 10),
    extractedBy: 'word of mouth',
  });
  // Only the first of these four calls completes anything: the others have a row that is done
  // already, one that is reopened, and no row at all.
  await setTodoDone(api, old, 'old', true);
  await setTodoDone(api, todo('done', { state: 'done' }), 'done', true);
  await setTodoDone(api, todo('done', { state: 'done' }), 'done', false);
  await setTodoDone(api, undefined, 'unknown', true);
  await deleteTodo(api, old, 'old', 3);
  await expect(deleteTodo(api, todo('gone'), 'gone')).rejects.toThrow('no longer');
  // The writes don't await their reports, so pending ones get a turn to arrive before the calls
  // are read.
  await new Promise((resolve) => setTimeout(resolve));
  const reported = calls.filter(([name]) => name === 'productAnalytics.capture').map((call) => call.at(-1));
  expect(reported).toEqual([
    {
      event: 'inbox.item_completed',
      properties: { type: 'todo', was_running: false, operation_id: expect.any(String) },
    },
    {
      event: 'inbox.item_dismissed',
      properties: expect.objectContaining({
        ...{ origin: 'unknown', age_bucket: '7_30d', overdue: true, had_due: true, batch_size: 3 },
      }),
    },
  ]);
});
