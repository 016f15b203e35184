/*
 * Drives watchWindowsTrayTheme by hand: a plain emitter stands in for the window, and each read
 * stays open until the test settles it. The values and failures told land in one list, so their
 * order can be checked as well. The last test asks readTaskbarDark itself, without a SystemRoot.
 */
import { EventEmitter } from 'node:events';
import { setImmediate as settled } from 'node:timers/promises';
import { afterEach, expect, test, vi } from 'vitest';
import { readTaskbarDark, watchWindowsTrayTheme } from './taskbar-theme.ts';

afterEach(() => vi.unstubAllEnvs());

const SETTING_CHANGED = 26;
const THEME_CHANGED = 794;

/** Each read is answered by the test, when it likes. */
function taskbar() {
  const hooks = new Map<number, () => unknown>();
  const window = Object.assign(new EventEmitter(), {
    hookWindowMessage: (message: number, hook: () => unknown) => void hooks.set(message, hook),
  });
  const answers: ((dark: boolean | Error) => void)[] = [];
  const signals: AbortSignal[] = [];
  const said: unknown[] = [];
  watchWindowsTrayTheme({
    window,
    changed: (dark) => said.push(dark),
    failed: (failure) => said.push(String(failure)),
    read: (signal) =>
      new Promise((resolve, reject) => {
        signals.push(signal);
        // An Error makes the read fail; a boolean is its result.
        answers.push((answer) => (answer instanceof Error ? reject(answer) : resolve(answer)));
      }),
  });
  // Settles the newest read, then lets a turn of the event loop pass, so that the watch has told
  // its result or begun its next read.
  const answer = async (dark: boolean | Error) => {
    answers.at(-1)?.(dark);
    await settled();
  };
  return { said, answers, signals, answer, tell: (message: number) => hooks.get(message)?.(), window };
}

test('the taskbar is read again after each change, and only what is new is told', async () => {
  const { said, answers, answer, tell } = taskbar();
  await answer(false);
  tell(SETTING_CHANGED);
  await answer(false);
  expect([said, answers.length]).toEqual([[false], 2]);

  // The first message starts read 3; the other two arrive while it is open and together ask for
  // only one more. Read 3's failure is dropped as overtaken, and read 4 tells true.
  tell(SETTING_CHANGED);
  tell(THEME_CHANGED);
  tell(SETTING_CHANGED);
  await answer(new Error('overtaken'));
  await answer(true);
  expect([said, answers.length]).toEqual([[false, true], 4]);
  tell(THEME_CHANGED);
  await answer(new Error('late'));
  expect(said.at(-1)).toBe('Error: late');
});

test('nothing is told once the window is gone', async () => {
  const { said, signals, answer, tell, window } = taskbar();
  window.emit('closed');
  expect(signals[0]?.aborted).toBe(true);
  await answer(true);
  // The hook still runs after the close, but the aborted signal keeps it from reading again.
  tell(THEME_CHANGED);
  expect([said, signals.length]).toEqual([[], 1]);
});

test('a system without its root has no registry to ask', async () => {
  vi.stubEnv('SystemRoot', undefined);
  await expect(readTaskbarDark(new AbortController().signal)).rejects.toThrow('SystemRoot is unavailable');
});
