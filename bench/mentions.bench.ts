import { accountOf, mainWindow, signIn } from '../e2e/person.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { large } from '../standins/services/accounts/large.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { SCRIPT_MS, scriptOfKeys, untilAtRest } from './page-work.ts';

const THREADS = 2000;
const ROUNDS = 31;
/** A letter that nearly every title holds, its removal, which brings them all back, and a step down the list. */
const KEYS = ['e', 'Backspace', 'ArrowDown'];

async function slowestKey(): Promise<number> {
  const account = large(Date.now(), { sessions: THREADS, chats: THREADS, todos: 0, files: 0 });
  const services = await startServices({ account });
  const application = await startApplication({ services: services.origin, platform: 'darwin' });
  try {
    const window = await mainWindow(application);
    await signIn(window);
    await accountOf(window).waitFor();
    await window.getByRole('textbox', { name: 'Message Noriva' }).pressSequentially('@');
    // Only the rows in sight are drawn, but the list is as high as all of them.
    await window.waitForFunction(
      (height) => (document.querySelector('form [role="listbox"]')?.scrollHeight ?? 0) >= height,
      (THREADS - 1) * 30,
      { timeout: 120_000 },
    );

    // Under a resting pointer the page would also look for what it points at, after every key.
    await window.mouse.move(0, 0);

    await untilAtRest(window);
    return (await scriptOfKeys(window, KEYS, ROUNDS)) / SCRIPT_MS;
  } finally {
    await application.stop();
    await services.stop();
  }
}

export const benchmarks: Benchmark[] = [
  {
    name: `a key with "@" open over ${THREADS} threads, against the time there is for script`,
    limit: 1,
    run: slowestKey,
  },
];
