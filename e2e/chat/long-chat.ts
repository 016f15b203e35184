/** A chat of any length, and the ways to move about in it. */
import type { Locator, Page } from 'playwright-core';
import { addChat, type Exchange } from '../../standins/services/accounts/chats.ts';
import { createDiary } from '../../standins/services/accounts/diary.ts';
import { mikaHerself } from '../../standins/services/accounts/mika.ts';
import type { Services } from '../../standins/services/services.ts';

const MINUTE = 60_000;

/** Mika asked "Question 1", "Question 2" and so on, a minute apart, until just now. Add it before she signs in. */
export function addLongChat(services: Services, title: string, rows: number) {
  const owner = mikaHerself();
  const now = Date.now();
  const library = {
    owner,
    records: services.accountOf(owner.id),
    contents: new Map(),
    diary: createDiary(now),
  };
  const exchanges = Array.from(
    { length: rows / 2 },
    (_, place): Exchange => ({
      after: place,
      you: `Question ${place + 1}`,
      steps:
        place % 3 === 0
          ? [{ tool: 'memory_search', args: { query: 'berths' }, result: { status: 'ok' } }]
          : [],
      reply: `Berth **${place + 1}** is free from Monday.\n\n- Jonas has the key.\n- The price is that of last winter.`,
    }),
  );
  addChat(library, { name: title, title, startedAt: now - (exchanges.length + 1) * MINUTE, exchanges });
}

export function feedOf(window: Page): Locator {
  return window.getByRole('main').locator('[data-chat-scroller]');
}

/** From the main chat. A click just as the last of its buttons comes, and moves the others, may hit none. */
export async function openNewThread(window: Page) {
  const main = window.getByRole('main');
  await main.getByRole('button', { name: 'More', exact: true }).first().waitFor();
  await main.getByRole('button', { name: 'New thread', exact: true }).click();
  await window.getByRole('group', { name: 'Suggestions' }).waitFor();
}

export function question(window: Page, number: number): Locator {
  return feedOf(window).getByText(`Question ${number}`, { exact: true });
}

export function openChat(window: Page, title: string): Promise<void> {
  return window.locator('[data-thread]').filter({ hasText: title }).click();
}

export async function write(window: Page, words: string, fieldName = 'Message Noriva') {
  const field = window.getByRole('textbox', { name: fieldName });
  await field.click();
  await window.keyboard.insertText(words);
  await field.press('Enter');
}
