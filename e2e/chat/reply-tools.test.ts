import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import { namedId } from '../../standins/services/accounts/named-id.ts';
import { test } from '../application.ts';
import { beginAskedCall } from '../meetings/floating-panel.ts';
import { signedInWindow } from '../person.ts';
import { addLongChat, feedOf, openChat, question } from './long-chat.ts';

const FEEDBACK = 'PUT /sessions/events/feedback';

function isUncovered(place: Locator): Promise<boolean> {
  return place.evaluate((element) => {
    const { x, width, bottom } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(x + width / 2, bottom - 2));
  });
}

test('a reply is seen, copied and rated, a receipt opens clear of the composer, and a quote leads back', async ({
  start,
  services,
}) => {
  addLongChat(services, 'Winter berths', 40);
  addLongChat(services, 'Summer berths', 4);
  const account = services.accountOf('user_mika');
  const events = account.events[namedId('Winter berths')] ?? [];
  const [quoted, quoting] = [5, 20].map((number) =>
    events.find(({ content }) => JSON.stringify(content).includes(`"Question ${number}"`)),
  );
  const replyTo = { messageId: quoted?.id, author: 'user', excerpt: 'Question five' };
  account.events[namedId('Winter berths')] = events.map((event) =>
    event === quoting ? { ...event, customMetadata: { ...event.customMetadata, replyTo } } : event,
  );
  const stored = () => account.events[namedId('Winter berths')]?.at(-1)?.customMetadata?.feedback;
  const window = await signedInWindow(await start());
  const feed = feedOf(window);
  const last = (name: string) => feed.getByRole('button', { name, exact: true }).last();
  const isPressed = (name: string) => last(name).getAttribute('aria-pressed');
  await openChat(window, 'Winter berths');
  await question(window, 20).waitFor();

  // It says so only for a moment, which a busy machine may not be looking in.
  await window.evaluate(() => {
    const watch = new MutationObserver(() => {
      if (!document.querySelector('[aria-label="Copied"]')) return;
      watch.disconnect();
      document.body.dataset.hasCopied = '';
    });
    watch.observe(document.body, { subtree: true, childList: true, attributes: true });
  });
  const hasCopied = window.locator('[data-has-copied]');
  // A press that comes while the chat still finds its place may miss.
  await expect
    .poll(async () => {
      await last('Copy').click();
      return hasCopied.waitFor({ state: 'attached', timeout: 5_000 }).then(() => true, String);
    })
    .toBe(true);
  await window.context().grantPermissions(['clipboard-read', 'clipboard-write']);
  await expect.poll(() => window.evaluate(() => navigator.clipboard.readText())).toMatch(/^Berth \*\*20/);
  // The press takes the focus from the button, and the caret goes into the words.
  await feed
    .getByText(/^Berth 20/)
    .last()
    .click();

  await last('Bad response').click();
  const sheet = window.getByRole('dialog', { name: 'What went wrong?' });
  await sheet.getByRole('button', { name: 'Skip' }).waitFor();
  await sheet.getByRole('button', { name: 'Something else' }).click();
  await window.keyboard.type('Jonas is away ');
  await expect.poll(stored).toEqual({ rating: 'down' });
  services.disturb(FEEDBACK, { status: 403 });
  await sheet.getByRole('button', { name: 'Send' }).click();
  await feed.getByRole('alert').getByText('Couldn’t save your feedback. Try again.').waitFor();
  // What was written is there for the next try.
  await last('Bad response').click();
  await sheet.getByRole('button', { name: 'Send' }).click();
  await expect
    .poll(stored)
    .toEqual({ rating: 'down', reason: 'other', comment: 'Jonas is away', allowReview: false });

  services.disturb(FEEDBACK, { status: 403 });
  await last('Good response').click();
  await feed.getByRole('alert').getByText('Couldn’t save your feedback. Try again.').waitFor();
  expect([await isPressed('Good response'), await isPressed('Bad response')]).toEqual(['false', 'true']);
  await last('Bad response').click();
  await expect.poll(stored).toBeUndefined();

  // Of the twenty answers, those that never were on screen have told nothing.
  const told = (row: number) => {
    const task = account.events[namedId('Winter berths')]?.at(row)?.invocationId;
    return Object.values(account.observations)
      .filter(({ resultId, kind }) => resultId === task && kind !== 'result_delivery')
      .map(({ kind, phase }) => phase ?? kind)
      .sort();
  };
  await expect.poll(() => told(-1)).toEqual(['feedback_shown', 'first_content', 'ready_result']);
  expect(told(1)).toEqual([]);

  // At once: whatever arrives may take the view on to the end of the chat.
  await last('Read by Noriva').evaluate((receipt) => {
    receipt.scrollIntoView({ block: 'end' });
    receipt.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  });
  const readers = feed.getByRole('dialog', { name: 'Who read this message' });
  await expect.poll(() => isUncovered(readers)).toBe(true);
  expect(await readers.getAttribute('data-above')).toBe('true');
  await window.keyboard.press('Escape');

  // Words that arrive in every frame don't pull the view back from its way to a quoted message.
  await window.emulateMedia({ reducedMotion: 'no-preference' });
  await question(window, 17)
    .first()
    .evaluate((row) => row.scrollIntoView());
  await window.getByRole('button', { name: 'Scroll to the latest' }).click();
  await window.getByRole('button', { name: 'Scroll to the latest' }).waitFor({ state: 'detached' });
  await feed
    .getByRole('listitem')
    .last()
    .evaluate((line) => {
      const words = line.appendChild(new Text());
      setInterval(() => words.replaceData(0, 1, '.'), 5);
    });
  await feed.getByRole('button', { name: /Question five/ }).click();
  await expect.poll(() => isUncovered(question(window, 5).first())).toBe(true);

  // Nor does it matter how much of the chat is drawn yet.
  await window.evaluate(() => {
    globalThis.requestIdleCallback = () => 0;
  });
  await openChat(window, 'Summer berths');
  await question(window, 1).waitFor();
  await openChat(window, 'Winter berths');
  await question(window, 20).waitFor();
  expect(await question(window, 5).count()).toBe(0);
  await feed.getByRole('button', { name: /Question five/ }).click();
  await expect.poll(() => isUncovered(question(window, 5).first())).toBe(true);
});

test('an answer about the meeting under way is added to its notes', async ({ start }) => {
  const application = await start({ platform: 'win32' });
  const window = await signedInWindow(application);
  const panel = await beginAskedCall(application, window);
  const inPanel = (name: string) => panel.getByRole('button', { name, exact: true });
  await inPanel('Start').click();
  const meeting = () => window.evaluate(() => globalThis.window.noriva.liveMeeting.get());
  // Only then is there a transcript to ask about.
  await expect.poll(async () => (await meeting())?.sessionId).toBeDefined();
  await inPanel('Zoom meeting · taking notes').click();
  await inPanel('Ask Noriva').click();
  await panel.getByPlaceholder('Ask about this meeting').fill('What was my last meeting about?');
  await panel.keyboard.press('Enter');
  await panel.getByRole('article').getByRole('button', { name: 'Add to notes' }).waitFor();
  await inPanel('Open beside the meeting').click();

  const chat = window.locator('[data-chat-scroller]', { hasText: 'What was my last meeting about?' });
  await chat.getByRole('button', { name: 'Add to notes' }).click();
  await chat.getByRole('button', { name: 'Added to notes', disabled: true }).waitFor();
  await expect.poll(async () => (await meeting())?.notes).toMatch(/^> .+> Noriva · /s);
});
