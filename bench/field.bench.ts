import { signedInWindow } from '../e2e/person.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { large } from '../standins/services/accounts/large.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { SCRIPT_MS, scriptOfKeys, untilAtRest } from './page-work.ts';

const LENGTH = 20_000;
const PILLS = 20;
const ROUNDS = 31;
/** A letter, and a sign that the Markdown parser has to see. */
const KEYS = ['e', '*'];

const PASSAGE = `The ferry leaves **twenty minutes earlier** from Monday, so the tour can't begin at the old pier. I checked
the timetable and ran \`npm run plan\` once more, with the prices of last winter.

- Mika has the key until Friday.
- Jonas takes over at the weekend.

`;

async function slowestKey(): Promise<number> {
  const account = large(Date.now(), { sessions: PILLS * 2, chats: 0, todos: 0, files: 0 });
  const services = await startServices({ account });
  const application = await startApplication({ services: services.origin });
  try {
    const window = await signedInWindow(application);
    const { keyboard } = window;
    const field = window.getByRole('textbox', { name: 'Message Noriva' });
    await field.focus();
    for (let pill = 0; pill < PILLS; pill++) {
      await keyboard.insertText(PASSAGE.repeat(Math.ceil(LENGTH / PILLS / PASSAGE.length)));
      await window.getByRole('button', { name: 'Add to this message' }).click();
      await window.getByRole('option', { name: /^All \d+ sessions/ }).click();
      for (let row = 0; row < pill; row++) await keyboard.press('ArrowDown');
      await keyboard.press('Enter');
      await keyboard.press('Escape');
    }
    await field
      .getByRole('group')
      .nth(PILLS - 1)
      .waitFor();
    // Under a resting pointer the page would also look for what it points at, after every key.
    await window.mouse.move(0, 0);
    // At the start, where every offset behind the caret moves.
    await keyboard.press(process.platform === 'darwin' ? 'Meta+ArrowUp' : 'Control+Home');

    await untilAtRest(window);
    return (await scriptOfKeys(window, KEYS, ROUNDS)) / SCRIPT_MS;
  } finally {
    await application.stop();
    await services.stop();
  }
}

export const benchmarks: Benchmark[] = [
  {
    name: `a key in a draft of ${LENGTH} characters with ${PILLS} pills, against the time there is for script`,
    limit: 1,
    run: slowestKey,
  },
];
