import { shareExampleProject } from '../agents/example-project.ts';
import { threadScreen } from '../agents/thread-screen.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';

test('without a mouse one opens the menu of every list’s rows, and goes on from one question to the next', async ({
  start,
  services,
}) => {
  const application = await start();
  const window = await signedInWindow(application);
  const { main, shows, write } = threadScreen(window);
  const menu = window.getByRole('menu');

  async function opensMenu(item: string) {
    await window.locator('[aria-activedescendant]').press('ContextMenu');
    await menu.getByRole('menuitem', { name: item }).waitFor();
    await window.keyboard.press('Escape');
    await menu.waitFor({ state: 'detached' });
  }

  for (const [place, item] of [
    ['To Do', 'Due Date'],
    ['Sessions', 'Export'],
    ['Files', 'Download'],
  ] as const) {
    await window.getByRole('navigation').getByRole('button', { name: place }).first().click();
    await opensMenu(item);
  }

  const project = await shareExampleProject({ application, window, services });
  await project.openThread('Tide tables', 'Make tables and ask me how');
  const press = (name: string, role: 'button' | 'tab' = 'button') =>
    main.getByRole(role, { name }).first().press('Enter');
  const isAt = (question: string) => main.locator('[role="tabpanel"]:focus', { hasText: question }).waitFor();

  await press('Nordhavn');
  await isAt('In which formats');
  await press('CSV');
  await press('Send');
  await shows('Noted: Nordhavn, CSV.');
  // The button that leads on stays there, and rests until the next question is answered.
  await write('Make tables and ask me how');
  await press('Formats', 'tab');
  await press('CSV');
  await press('Next');
  await isAt('Which harbour');
});
