/*
 * Measures how long the window works to open a long diff, as a share of the time allowed. The
 * services start with an account whose added agent thread edited a short and a long file in one
 * turn, and the application is driven to the list of those two files. A round steps from the short
 * file to the long one, which is measured, and back again, which is not. The middle round becomes
 * the figure.
 */
import { signedInWindow } from '../e2e/person.ts';
import type { ToolCall } from '../main/conversation/events/turn-item.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import type { Account } from '../standins/services/accounts/account.ts';
import { addAgentThread } from '../standins/services/accounts/agent-threads.ts';
import { createDiary } from '../standins/services/accounts/diary.ts';
import { createLibrary } from '../standins/services/accounts/library.ts';
import { addSettings } from '../standins/services/accounts/mika/settings.ts';
import { mikaHerself } from '../standins/services/accounts/mika.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { median, workOfRounds } from './page-work.ts';

/** Hunks that are too short to be folded, with as many changed lines as are ever drawn. */
const HUNKS = 250;
/**
 * One sign for each line of a hunk: six unchanged, four removed, four added, six unchanged. That
 * makes 20 drawn lines but 16 on either side of the change, which is the 16 in the hunk's header.
 * Whoever changes the signs must change that header and the counts in `edit` too.
 */
const SIGNS = '      ----++++      ';
const ALLOWED_MS = 200;
const ROUNDS = 5;
const FOLDER = { id: 'folder', label: 'tide-tables' };

function edit(path: string, hunks: number): ToolCall {
  const hunk = (start: number) =>
    `@@ -${start},16 +${start},16 @@\n${[...SIGNS].map((sign, line) => `${sign}  const high${start + line} = later(harbour.high, TIDE_MINUTES);\n`).join('')}`;
  const text = Array.from({ length: hunks }, (_, place) => hunk(1 + 30 * place)).join('');
  const diff = { path, diff: text, added: 4 * hunks, removed: 4 * hunks };
  return { toolKind: 'edit', title: `Edited ${path}`, locations: [path], folder: '', content: [{ diff }] };
}

function accountWithChanges(): Account {
  const library = createLibrary(mikaHerself(), createDiary(Date.now()));
  addSettings(library);
  addAgentThread(library, {
    name: 'changes',
    title: 'Tables',
    startedAt: library.diary.now - 3_600_000,
    agent: { provider: 'claude', deviceId: 'device', workspace: FOLDER },
    turns: [
      {
        after: 0,
        minutes: 1,
        you: 'Go.',
        did: [edit('short.ts', 1), edit('long.ts', HUNKS)],
        reply: 'Done.',
      },
    ],
  });
  return { person: library.owner, records: library.records, contents: library.contents };
}

async function opening(): Promise<number> {
  const services = await startServices({ account: accountWithChanges() });
  const application = await startApplication({ services: services.origin });
  try {
    const window = await signedInWindow(application);
    await window.getByRole('navigation').getByText('Tables', { exact: true }).click();
    await window.getByTitle('Show what changed').click();
    await window.getByRole('listbox', { name: 'Changed files' }).focus();
    const times = await workOfRounds(window, async (measure) => {
      for (let round = 0; round < ROUNDS; round++) {
        await measure(() => window.keyboard.press('ArrowDown'));
        const lines = await window.locator('[data-code-scroll] [data-kind]').count();
        // 250 hunks of 20 lines are 5,000. The count does not wait, so a diff that is still
        // incomplete after the measured step ends the run instead of passing as a fast one.
        if (lines !== HUNKS * SIGNS.length) throw new Error(`${lines} lines were drawn.`);
        await window.keyboard.press('ArrowUp');
        // `nth` counts from 0, so this waits until there is no 21st line, which means that the
        // short file with its single hunk is back. Otherwise the next press could begin while the
        // long diff is still there.
        await window
          .locator('[data-code-scroll] [data-kind]')
          .nth(SIGNS.length)
          .waitFor({ state: 'detached' });
      }
    });
    return median(times) / ALLOWED_MS;
  } finally {
    await application.stop();
    await services.stop();
  }
}

export const benchmarks: Benchmark[] = [
  {
    name: `opening a diff of ${HUNKS * SIGNS.length} lines, against ${ALLOWED_MS} ms`,
    limit: 1,
    run: opening,
  },
];
