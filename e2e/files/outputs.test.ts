import { expect } from 'vitest';
import { shareExampleProject } from '../agents/example-project.ts';
import { threadScreen } from '../agents/thread-screen.ts';
import { test } from '../application.ts';
import { signedInWindow } from '../person.ts';

test('what an agent makes is in the Files tab as it makes it, with what it was before', async ({
  start,
  services,
}) => {
  const application = await start();
  const window = await signedInWindow(application);
  const project = await shareExampleProject({ application, window, services });
  const { main, field, button, shows } = threadScreen(window);
  const thread = await project.openThread('Moorings', 'Report on the moorings');
  await button('Allow once').click();
  await shows('I ticked it off');

  await main.getByRole('tab', { name: 'Files 1' }).click();
  const made = main.getByRole('grid', { name: 'Files' });
  const viewer = main.getByRole('region', { name: 'work.md' });
  await viewer.getByRole('listitem').getByText('Report on the moorings').waitFor();

  await thread.say('And report on the lamps');
  await button('Allow once').click();
  await viewer.getByText('And report on the lamps').waitFor();
  await made.getByRole('button', { name: '2 versions' }).click();
  await made.getByRole('row', { name: /^Version 1 · / }).click();
  const use = main.getByRole('button', { name: 'Use in next message' });
  expect(await use.isDisabled()).toBe(true);
  await viewer.getByText('Not available right now').waitFor();

  await made.getByRole('row', { name: 'work.md' }).click({ button: 'right' });
  // It is there all the same: saved again, it would be there twice.
  services.disturb('GET /base/files/sync', { status: 500 }, 3);
  await window.getByRole('menuitem', { name: 'Save to Noriva' }).click();
  await main.getByRole('status').getByText('Saved to Noriva').waitFor();
  await made.getByRole('row', { name: 'work.md' }).click();
  await use.click();
  await shows('Added to your next message');
  await field.getByText('work.md').waitFor();
});
