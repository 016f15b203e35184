/*
 * Stops for the changes an agent made in a turn, and for the question before undoing them. Both
 * rest on showChanges, which has an example thread write its report, allows the one request and
 * opens the changed file.
 */
import { shareExampleProject } from '../../agents/example-project.ts';
import type { Stop, Visit } from '../stop.ts';

const TITLE = 'Unknown harbours';

async function showChanges(visit: Visit): Promise<void> {
  const { window, t } = visit;
  const main = window.getByRole('main');
  // Makes it possible to call this twice: after “changes” the thread is still there, while
  // “changes-undo” chosen alone has to build it.
  if (await main.getByRole('heading', { name: TITLE }).isVisible()) return;
  const project = await shareExampleProject(visit);
  await project.openThread(TITLE, 'Refuse an unknown harbour, and write a report');
  await main.getByRole('button', { name: t('agent.turn.allow-once') }).click();
  await main.getByText('I ticked it off').waitFor();
  await main.getByTitle(t('agent.turn.show-changes')).click();
  // The name of the option goes on after the file name, so only its start is matched.
  await main.getByRole('option', { name: /^tides\.ts/ }).click();
}

export const CHANGES: Stop[] = [
  { name: 'changes', reach: (visit) => showChanges(visit).then(() => visit.window) },
  {
    name: 'changes-undo',
    async reach(visit) {
      await showChanges(visit);
      await visit.window.getByRole('button', { name: visit.t('agent.undo.this-turn') }).click();
      await visit.window.getByRole('alertdialog').waitFor();
      return visit.window;
    },
    // Closes the question, which would cover the window for the next stop.
    leave: ({ window }) => window.keyboard.press('Escape'),
  },
];
