import type { Page } from 'playwright-core';
import { signedInWindow } from '../e2e/person.ts';
import { addFollowUps, type Offer, todoIdOf } from '../e2e/work/follow-ups.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { large } from '../standins/services/accounts/large.ts';
import { startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { median, SCRIPT_MS, scriptOfRounds } from './page-work.ts';

const TODOS = 10_000;
const CARDS = 20;
const ROWS = 3;
const WARM_UP = 5;
const ROUNDS = 21;
const SYNC_MS = 120_000;
const LAST = `Offer ${CARDS}.${ROWS}`;

/** Makes the window ready, and answers what is done in each round. */
type Use = (window: Page) => Promise<(round: number) => Promise<unknown>>;

const lastDraft = (window: Page) => window.getByRole('group').filter({ hasText: `Do ${LAST}.` });

/** The page waits by itself: a search from outside would count as its work. */
const changeOneTodo: Use = async (window) => {
  const draft = await lastDraft(window).elementHandle();
  return (round) =>
    draft.evaluate(
      async (card, [id, title]) => {
        const shown = new Promise((seen) => {
          const watch = new MutationObserver(() => {
            if (card.textContent.includes(title)) seen(watch.disconnect());
          });
          watch.observe(card, { subtree: true, childList: true, characterData: true });
        });
        await globalThis.window.noriva.library.updateTodo(id, { title });
        await shown;
      },
      [todoIdOf(LAST), `Renamed ${round}.`] as const,
    );
};

const typeInLine: Use = async (window) => {
  await lastDraft(window).getByRole('button', { name: 'Edit', exact: true }).click();
  const inspector = window.getByRole('region', { name: LAST });
  await inspector.getByRole('button', { name: 'Edit', exact: true }).click();
  await inspector.getByRole('textbox').first().click();
  return () => window.keyboard.press('e');
};

function offersOf(card: number): Offer[] {
  return Array.from({ length: ROWS }, (_, row) => {
    const title = `Offer ${card + 1}.${row + 1}`;
    return { title, task: `Do ${title}.` };
  });
}

async function scriptFor(use: Use): Promise<number> {
  const account = large(Date.now(), { sessions: 20, chats: 0, todos: TODOS, files: 0 });
  const services = await startServices({ account });
  addFollowUps(
    services,
    'Follow-ups',
    Array.from({ length: CARDS }, (_, card) => offersOf(card)),
  );
  const application = await startApplication({ services: services.origin });
  try {
    const window = await signedInWindow(application);
    window.setDefaultTimeout(SYNC_MS);
    await window.getByRole('navigation').getByText('Follow-ups', { exact: true }).click();
    const act = await use(window);
    const times = await scriptOfRounds(window, WARM_UP + ROUNDS, (measure, round) =>
      measure(() => act(round)),
    );
    return median(times.slice(WARM_UP)) / SCRIPT_MS;
  } finally {
    await application.stop();
    await services.stop();
  }
}

const AMONG = `among ${TODOS} to-dos and ${CARDS} proposal cards, against the time there is for script`;

export const benchmarks: Benchmark[] = [
  { name: `a change of one to-do ${AMONG}`, limit: 1, run: () => scriptFor(changeOneTodo) },
  { name: `a key in an edited proposal ${AMONG}`, limit: 1, run: () => scriptFor(typeInLine) },
];
