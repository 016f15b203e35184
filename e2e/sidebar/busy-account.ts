/** Mika in a week of much work: more threads than the sidebar shows at once, and some that were started from others. */
import type { Page } from 'playwright-core';
import { addChat } from '../../standins/services/accounts/chats.ts';
import { createDiary } from '../../standins/services/accounts/diary.ts';
import { mikaHerself } from '../../standins/services/accounts/mika.ts';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import type { Services } from '../../standins/services/services.ts';

const MINUTE = 60_000;

export const TRIP = 'Plan the harbour tour';
export const LEGS = ['Ferries to Bergen', 'Hotels near the quay', 'Who to meet there', 'What it will cost'];
export const OTHERS = [
  'A much longer title about the pricing page and everything on it',
  'Questions for Rosa',
  'Name for the newsletter',
  'Support hours in winter',
];

/** Before she signs in. A second call adds nothing. */
export function makeBusy(services: Services): void {
  const records = services.accountOf('user_mika');
  const root = namedId(TRIP);
  if (records.sessions.some(({ id }) => id === root)) return;
  // One would run by itself after a while, and its thread would move all others down.
  records.automations = [];
  const now = Date.now();
  const library = { owner: mikaHerself(), diary: createDiary(now), records, contents: new Map() };
  const add = (title: string, minutesAgo: number, more = {}) =>
    addChat(library, {
      name: title,
      title,
      startedAt: now - minutesAgo * MINUTE,
      exchanges: [{ you: title, reply: 'Here is what I found.' }],
      ...more,
    });
  add(TRIP, 8);
  for (const [place, leg] of LEGS.entries())
    add(leg, 3 + place, { state: { parent: root, root }, ...(place % 3 === 0 && { isUnread: true }) });
  for (const [place, title] of OTHERS.entries()) add(title, 20 + place);
}

export const sidebarOf = (window: Page) => window.locator('[data-sidebar]');

export const threadIn = (window: Page, title: string) =>
  sidebarOf(window).locator('[data-thread]').filter({ hasText: title });
