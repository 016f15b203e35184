import { expect } from 'vitest';
import { test } from '../application.ts';
import { accountOf, signedInWindow } from '../person.ts';
import { LEGS, makeBusy, sidebarOf, threadIn } from './busy-account.ts';

test('on Windows flat lists fold and are picked in ranges, and the first steps show the way', async ({
  start,
  services,
}) => {
  makeBusy(services);
  services.accountOf('user_mika').flags['experimental.proposals'] = false;
  const window = await signedInWindow(await start({ platform: 'win32' }));
  const sidebar = sidebarOf(window);
  const button = (name: string | RegExp) => sidebar.getByRole('button', { name });
  const picked = () => sidebar.getByRole('button', { pressed: true }).count();

  const [first = '', , third = ''] = LEGS;
  await button('All threads…').click();
  await threadIn(window, first).click({ modifiers: ['Control'] });
  await threadIn(window, 'Questions for Rosa').click({ modifiers: ['Shift'] });
  await expect.poll(picked).toBe(7);
  await button('Show less').click();
  await expect.poll(() => threadIn(window, 'Questions for Rosa').count()).toBe(0);
  await threadIn(window, third).click({ button: 'right' });
  await window.getByRole('menuitem', { name: 'Delete 5 threads' }).click();
  await window.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await threadIn(window, third).press('Escape');
  await expect.poll(picked).toBe(0);

  await button(/^Get started/).click();
  await button('Show me: Ask Noriva during a meeting').click();
  await sidebar.locator('[data-pointed-at]').getByText('Start meeting notes').waitFor();
  await button('Hide Get started').click();
  await button(/^Get started/).waitFor({ state: 'detached' });
  expect(await window.locator('[data-pointed-at]').count()).toBe(0);

  await accountOf(window).click();
  await window.getByRole('meter', { name: 'Noriva AI · This week: 38% used' }).waitFor();
  await window.getByRole('menuitem', { name: 'Get started' }).click();
  await button(/^Get started/).waitFor();
});
