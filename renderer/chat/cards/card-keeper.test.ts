/*
 * Takes one key from a running card to its replacement and on to an empty screen, and checks that
 * its state is started once and ended once.
 */
import { expect, test } from 'vitest';
import { createCardKeeper } from './card-keeper.ts';

test('what was begun on a card goes on in its successor, and ends with the last card', async () => {
  const life: string[] = [];
  const create = () => ({
    start() {
      life.push('begun');
      return () => void life.push('ended');
    },
  });
  const { find, show } = createCardKeeper<ReturnType<typeof create>>();
  const running = find('mail', create);
  const leaveRunning = show(running);

  const saved = find('mail', create);
  // The count falls to 0 here, but the check for that waits in a microtask. The next line raises
  // it to 1 first, so nothing is ended.
  leaveRunning();
  const leaveSaved = show(saved);
  await Promise.resolve();
  expect(saved.state).toBe(running.state);
  expect(find('another', create).state).not.toBe(running.state);
  expect(life).toEqual(['begun']);

  leaveSaved();
  await Promise.resolve();
  expect(life).toEqual(['begun', 'ended']);
  expect(find('mail', create).state).not.toBe(running.state);
});
