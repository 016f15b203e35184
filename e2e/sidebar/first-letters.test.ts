import { expect } from 'vitest';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';
import { makeBusy, sidebarOf, TRIP, threadIn } from './busy-account.ts';

test('a click on a thread and the shortcut of the main chat lead into the message box, and Enter and a pick do not', async ({
  start,
  services,
}) => {
  makeBusy(services);
  const application = await start({ platform: 'darwin' });
  const window = await signedInWindow(application);
  await application.control('resize', window.url(), { width: 1180, height: 1100 });
  const row = (name: string) => sidebarOf(window).getByRole('button', { name });
  const shows = (title: string) => expect.poll(() => window.title()).toBe(title);
  const focused = () => window.locator(':focus').innerText();

  await row('Sessions').click();
  await row('Main chat').click();
  await window.keyboard.type('One');
  expect(await focused()).toBe('One');

  await threadIn(window, TRIP).click();
  await window.keyboard.type('Two');
  expect(await focused()).toBe('Two');

  const agent = sidebarOf(window).locator('[data-thread]').filter({ hasText: 'Replace the old fonts' });
  const more = sidebarOf(window).getByRole('button', { name: /^Show .*more/ });
  await agent.or(more).first().waitFor();
  if (!(await agent.isVisible())) await more.last().click();
  await agent.click();
  await window.locator('[role="textbox"]:focus').waitFor();
  await window.keyboard.type('Three');
  expect(await focused()).toBe('Three');

  await threadIn(window, 'Questions for Rosa').press('Enter');
  await shows('Questions for Rosa');
  expect(await focused()).toContain('Questions for Rosa');
  await threadIn(window, TRIP).click({ modifiers: ['Meta'] });
  expect(await focused()).toContain(TRIP);

  await window.keyboard.press('Alt+Meta+1');
  await window.locator('[role="textbox"]:focus').waitFor();
  await window.keyboard.type(' more');
  expect(await focused()).toBe('One more');
});
