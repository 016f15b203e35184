import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type LocalStore, openStore } from '../../account/stores/local-store.ts';
import { createHandClock } from '../../base/fixtures/hand-clock.fixture.ts';
import {
  createExperiments,
  FIRST_RETRY_MS,
  FLAGS_MARK,
  PATIENCE_MS,
  REFRESH_INTERVAL_MS,
  rememberedFlags,
} from './experiments.ts';

let store: LocalStore;
beforeEach(() => {
  store = openStore(':memory:', Buffer.alloc(0));
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => store.close());

function account() {
  const clock = createHandClock();
  const back = {
    generation: 1,
    reads: 0,
    answer: async (): Promise<object> => ({
      flags: { context_layer: { value: true }, later: { value: 'yes' } },
    }),
  };
  const onAnswer = vi.fn();
  const changed = vi.fn();
  const experiments = createExperiments({
    api: {
      getExperiments: async () => {
        back.reads += 1;
        return { ...(await back.answer()) };
      },
    },
    generation: () => back.generation,
    openStore: async () => store,
    onAnswer,
    now: clock.now,
    schedule: clock.schedule,
  });
  experiments.onChange(changed);
  return { ...experiments, back, clock, onAnswer, changed };
}

test('reads at most once in five minutes, and tells of what is new only', async () => {
  const { refresh, flags, back, clock, onAnswer, changed } = account();
  await Promise.all([refresh(), refresh()]);
  clock.pass(REFRESH_INTERVAL_MS - 1);
  await refresh();
  expect(back.reads).toBe(1);
  expect(flags()).toEqual({ context_layer: true, later: false });
  expect(store.marks().get(FLAGS_MARK)).toBe('{"context_layer":true,"later":false}');

  clock.pass(1);
  await refresh();
  expect(back.reads).toBe(2);
  expect(onAnswer).toHaveBeenCalledTimes(2);
  expect(changed).toHaveBeenCalledTimes(1);
});

test('without the back end it goes by what the last answer said', async () => {
  store.saveMark(FLAGS_MARK, '{"context_layer":true}');
  const { refresh, flags, back, clock } = account();
  const { answer } = back;
  back.answer = () => Promise.reject(new TypeError('fetch failed'));
  await refresh();
  expect(flags()).toEqual({ context_layer: true });

  back.answer = answer;
  await refresh();
  expect(back.reads).toBe(1);
  clock.pass(REFRESH_INTERVAL_MS);
  await refresh();
  expect(flags()).toEqual({ context_layer: true, later: false });
});

test('an account that has nothing to go by gets its features though nobody asks again', async () => {
  const { refresh, flags, back, clock } = account();
  const { answer } = back;
  back.answer = () => Promise.reject(new TypeError('fetch failed'));
  await refresh();
  clock.pass(FIRST_RETRY_MS);
  await expect.poll(() => clock.untilNext()).toBe(2 * FIRST_RETRY_MS);
  back.answer = answer;
  clock.pass(2 * FIRST_RETRY_MS);
  await expect.poll(flags).toEqual({ context_layer: true, later: false });
  expect([back.reads, clock.untilNext()]).toEqual([3, undefined]);
});

test('on a slow line it goes by the last answer until the next one is there', async () => {
  store.saveMark(FLAGS_MARK, '{"context_layer":true,"former":true}');
  const { refresh, flags, back, clock, changed } = account();
  const { answer } = back;
  let release = () => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  back.answer = () => held.then(answer);
  const reading = refresh();
  clock.pass(PATIENCE_MS);
  await expect.poll(flags).toEqual({ context_layer: true, former: true });
  release();
  await reading;
  expect([flags(), changed.mock.calls.length]).toEqual([{ context_layer: true, later: false }, 2]);
});

test.each([undefined, 'no JSON', '["context_layer"]', '{"context_layer":true,"later":1}'])(
  'a copy that reads %s is none',
  (text) => expect(rememberedFlags(text)).toBeUndefined(),
);

test('an answer for somebody who has left says nothing of the next', async () => {
  const { refresh, flags, back, changed } = account();
  await refresh();
  back.generation = 2;
  expect(flags()).toEqual({});

  const reading = refresh();
  back.generation = 3;
  await reading;
  expect([flags(), changed.mock.calls.length]).toEqual([{}, 1]);
  await refresh();
  expect(flags()).toEqual({ context_layer: true, later: false });
});
