import { expect, test } from 'vitest';
import { DICTATION, GROUP_CHAT } from '../../../main/account/feature-flags.ts';
import { fakeBridge, later, settle } from '../page.fixture.ts';
import { followState } from './core-state.ts';
import { CLOSED, heardOf } from './experiments.ts';

function follow(options?: { changesWin: boolean }) {
  const first = later<number>();
  const { api, tell } = fakeBridge({ 'needsYou.get': () => first.promise });
  const shown: number[] = [];
  const stop = followState(api.needsYou, (count) => shown.push(count), options);
  return { first, shown, stop, tell: (count: number) => tell('needsYouChanged', count) };
}

test('what arrives last is shown, unless changes are to win over the first answer', async () => {
  for (const { options, expected } of [
    { options: undefined, expected: [3, 2] },
    { options: { changesWin: true }, expected: [3] },
  ]) {
    const { first, shown, tell } = follow(options);
    tell(3);
    first.answer(2);
    await settle();
    expect(shown).toEqual(expected);
  }
});

test('a failed read leaves what is shown, and who stopped following hears nothing', async () => {
  const failed = follow();
  failed.first.fail(new Error('away'));
  await settle();
  failed.tell(1);
  expect(failed.shown).toEqual([1]);

  const stopped = follow();
  stopped.stop();
  stopped.tell(1);
  stopped.first.answer(2);
  await settle();
  expect(stopped.shown).toEqual([]);
});

test.each([
  [undefined, undefined],
  [{}, undefined],
  [{ [DICTATION]: true }, false],
  [{ [GROUP_CHAT]: true }, true],
])('with the flags %j, that messages go to several threads is said to be %s', (flags, isOn) => {
  expect(heardOf(flags && { ...CLOSED, flags }, GROUP_CHAT)).toBe(isOn);
});
