import { expect } from 'vitest';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';

test('whoever looks for a to-do is shown it, and nothing else', async ({ start, services }) => {
  const account = services.accountOf('user_mika');
  // It was done longer ago than the list goes back.
  account.todos = account.todos.map((todo) =>
    todo.title.startsWith('Write to the eleven people') ? { ...todo, payload: { tags: ['Post'] } } : todo,
  );
  const window = await signedInWindow(await start({ platform: 'win32' }));
  await window.setViewportSize({ width: 1180, height: 520 });
  await window.getByRole('navigation').getByRole('button', { name: 'To Do' }).first().click();
  const view = window.getByRole('region', { name: 'To Do', exact: true });
  const detail = (title: string) => window.getByRole('region', { name: title, exact: true });
  const search = window.getByRole('combobox');

  const filter = (tag: string) => view.getByRole('group').getByRole('button', { name: tag, exact: true });
  await filter('Post').click();
  await view.getByText('No to-dos yet').waitFor();
  await filter('All').click();

  // Enter is faster than the answer, and what is still in sight was found for other words.
  await window.keyboard.press('Control+k');
  await search.fill('release');
  await window.getByRole('option', { name: /^Write down what release 2.4/ }).waitFor();
  await search.fill('exercises');
  await search.press('Enter');
  await detail('Shoulder exercises').waitFor();
  const row = view.getByRole('row').filter({ hasText: 'Shoulder exercises' });
  await expect.poll(() => row.evaluate((e) => e.getBoundingClientRect().bottom <= innerHeight)).toBe(true);

  // What is being written in its place is kept. The second time, the page is at the to-do already.
  for (const written of ['Buy rope', 'Buy nails']) {
    await window.getByRole('button', { name: 'New to-do' }).click();
    await window.keyboard.type(written);
    await window.keyboard.press('Control+k');
    await search.fill('dentist');
    await search.press('Enter');
    await detail('Dentist').waitFor();
    await expect.poll(() => account.todos.map(({ title }) => title)).toContain(written);
  }
});
