import type { Page } from 'playwright-core';
import { addLongChat, feedOf, openChat, question, write } from '../e2e/chat/long-chat.ts';
import { signedInWindow } from '../e2e/person.ts';
import { startApplication } from '../standins/desktop/driver/driver.ts';
import { type Services, startServices } from '../standins/services/services.ts';
import type { Benchmark } from './benchmark.ts';
import { median, SCRIPT_MS, scriptOfKeys, scriptOfRounds } from './page-work.ts';

const SHORT = { title: 'A short chat', rows: 10 };
const LONG = { title: 'A long chat', rows: 2000 };
const ROUNDS = 41;
const RETURNS = 5;
const BACK_MS = 100;
/** Both take some 2 ms. A microsecond for each row would double that. */
const AT_MOST_TIMES = 2;

const PASSAGE = `The ferry leaves **twenty minutes earlier** from Monday, so the tour can't begin at the old pier. I checked the timetable once more, with the prices of last winter.

- Mika has the key until Friday.
- Jonas takes over at the weekend.

`;
/** The updates that are measured come after this much of a long answer. The stand-in says three words with a beat. */
const SAID_BEFORE = `${PASSAGE.repeat(20)}Furthermore:`;
/**
 * The passage has 43 words, so 20 of them and the last word make 861. At three words a beat that
 * is 287 beats, and one more makes 288.
 */
const BEATS_BEFORE = 1 + Math.ceil(SAID_BEFORE.split(/\s+/).length / 3);

type Chat = typeof SHORT;

/** With every row read in. */
async function openWhole(window: Page, { title, rows }: Chat) {
  await openChat(window, title);
  await question(window, rows / 2).waitFor();
  const messages = feedOf(window).locator('[data-user-turn]');
  const earlier = feedOf(window).locator('button:enabled', { hasText: 'Show earlier' });
  // Half the rows are questions, so a chat of 2,000 rows is whole at 1,000 of them.
  for (let shown = await messages.count(); shown < rows / 2; shown = await messages.count()) {
    // What was read comes in by itself, some rows at a time.
    if ((await earlier.count()) > 0) await earlier.dispatchEvent('click');
    // `nth` counts from 0, so this waits for one question more than were counted, whether the
    // button or the page itself brings it.
    await messages.nth(shown).waitFor();
  }
}

/** Milliseconds of script for a key, and for a streamed update that the view follows. */
async function costsIn(chat: Chat, window: Page, services: Services) {
  await openWhole(window, chat);
  await window.getByRole('textbox', { name: 'Message Noriva' }).click();
  const key = await scriptOfKeys(window, ['e'], ROUNDS);
  // The letters that were typed for the measurement must not end up in the message that is sent
  // next.
  await window.keyboard.press('ControlOrMeta+a');
  await window.keyboard.press('Backspace');

  services.chat.pause();
  // Counted before the message is written, so that the loop below ends only when the service has
  // received it. The beats that follow need a message to answer.
  const before = services.chat.received.length;
  // The five passages at the end hold 215 words. The 41 rounds use up 123 of them, so the answer
  // does not run out while it is measured.
  await write(window, `Say ${SAID_BEFORE} ${PASSAGE.repeat(5)}`);
  while (services.chat.received.length === before) await window.waitForTimeout(20);
  services.chat.beat(BEATS_BEFORE);
  // Holds on to the element itself, because the observers below have to watch the same one in
  // every round.
  const reply = await feedOf(window)
    .locator('[data-status="running"] [data-kind="chat"]', { hasText: 'Furthermore:' })
    .elementHandle();
  // The measured update is to be one that the view follows, so the view has to be at the end
  // first.
  const toLatest = window.getByRole('button', { name: 'Scroll to the latest' });
  await toLatest.click();
  await toLatest.waitFor({ state: 'detached' });

  const updates = await scriptOfRounds(window, ROUNDS, async (measure) => {
    // The observer is in place before the beat, or a quick change could be missed and the round
    // would wait for ever. Its promise is wrapped in an object because `evaluateHandle` would wait
    // for a bare one, and that cannot resolve before the beat.
    const next = await reply?.evaluateHandle((words) => ({
      drawn: new Promise((drawn) => {
        const watch = new MutationObserver(() => drawn(watch.disconnect()));
        watch.observe(words, { subtree: true, childList: true, characterData: true });
      }),
    }));
    await measure(async () => {
      services.chat.beat();
      await next?.evaluate(({ drawn }) => drawn);
    });
  });
  // Far more beats than there are words left, so the answer ends and no running turn reaches into
  // what is measured next.
  services.chat.beat(1000);
  await reply?.waitForElementState('hidden');
  return { key, update: median(updates) };
}

/** From the press on its row in the sidebar to the picture that shows its newest message. */
async function timeToReturn(window: Page): Promise<number> {
  await openChat(window, SHORT.title);
  await question(window, 1).waitFor();
  // Set up before the press, and wrapped in an object so that the call returns without waiting for
  // the promise inside.
  const timing = await window.evaluateHandle(
    (newest) => ({
      taken: new Promise<number>((resolve) => {
        const look = (pressedAt: number) => {
          const isThere = document.querySelector('[data-chat-scroller]')?.textContent.includes(newest);
          // A timeout set within a frame's callback runs after that callback, which leaves the
          // browser room to draw the frame before the clock is read.
          if (isThere) setTimeout(() => resolve(performance.now() - pressedAt));
          else requestAnimationFrame(() => look(pressedAt));
        };
        // An event's time stamp and `performance.now()` share one clock, so the time from the
        // press to the first look counts as well. `once` keeps later clicks out.
        addEventListener('click', ({ timeStamp }) => requestAnimationFrame(() => look(timeStamp)), {
          capture: true,
          once: true,
        });
      }),
    }),
    `Question ${LONG.rows / 2}`,
  );
  await openChat(window, LONG.title);
  const taken = await timing.evaluate(({ taken }) => taken);
  // Question 910 has to be there too before the next round leaves the chat. The time is already
  // taken, so this wait is not part of it.
  await question(window, LONG.rows / 2 - 90).waitFor();
  return taken;
}

async function measureAll() {
  const services = await startServices();
  for (const { title, rows } of [SHORT, LONG]) addLongChat(services, title, rows);
  const application = await startApplication({ services: services.origin });
  try {
    const window = await signedInWindow(application);
    // A running turn shimmers in every frame, also in those in which its update is only waited for.
    await window.emulateMedia({ reducedMotion: 'reduce' });
    const short = await costsIn(SHORT, window, services);
    const long = await costsIn(LONG, window, services);
    const returns: number[] = [];
    for (let round = 0; round < RETURNS; round++) returns.push(await timeToReturn(window));
    return { short, long, back: median(returns) };
  } finally {
    await application.stop();
    await services.stop();
  }
}

let measured: ReturnType<typeof measureAll> | undefined;

function figure(
  name: string,
  limit: number,
  of: (all: Awaited<ReturnType<typeof measureAll>>) => number,
): Benchmark {
  return {
    name: `a chat of ${LONG.rows} rows: ${name}`,
    limit,
    async run() {
      // Keeps the promise and not its result, so figures that are asked for at the same time also
      // share the run. If the run fails, they all fail with it.
      measured ??= measureAll();
      return of(await measured);
    },
  };
}

export const benchmarks: Benchmark[] = [
  figure(
    `a key, against one in a chat of ${SHORT.rows}`,
    AT_MOST_TIMES,
    ({ long, short }) => long.key / short.key,
  ),
  figure(`a key's script, against ${SCRIPT_MS} ms`, 1, ({ long }) => long.key / SCRIPT_MS),
  figure(
    `a streamed update, against one in a chat of ${SHORT.rows}`,
    AT_MOST_TIMES,
    ({ long, short }) => long.update / short.update,
  ),
  figure(`a streamed update's script, against ${SCRIPT_MS} ms`, 1, ({ long }) => long.update / SCRIPT_MS),
  figure(`coming back to it, against ${BACK_MS} ms`, 1, ({ back }) => back / BACK_MS),
];
