import type { Locator } from 'playwright-core';
import { shareExampleProject } from '../../agents/example-project.ts';
import type { Stop, Visit } from '../stop.ts';

/** A new thread whose first message leads the scripted agent to what is to be seen. */
function thread(
  name: string,
  title: string,
  words: string,
  until: (main: Locator, visit: Visit) => Promise<unknown>,
): Stop {
  return {
    name: `turn-${name}`,
    async reach(visit) {
      const project = await shareExampleProject(visit);
      await project.openThread(title, words);
      await until(visit.window.getByRole('main'), visit);
      return visit.window;
    },
  };
}

const shows = (text: string) => (main: Locator) => main.getByText(text).first().waitFor();
const steps = ({ t }: Visit, count: number) => ({ name: t('work.ask.steps', { count }) });

export const TURN: Stop[] = [
  thread(
    'running',
    'A week of tides',
    'Work out next week’s tables, and take your time',
    async (main, visit) => {
      await shows('Running ./tides --week')(main);
      await main.getByRole('button', steps(visit, 2)).click();
    },
  ),
  thread('command', 'Publish the tables', 'The tables are ready, deploy it', (main, { t }) =>
    shows(t('agent.request.hidden-characters'))(main),
  ),
  thread('plan', 'Spring tides', 'Add the spring tides, but plan first', shows('Tick it off')),
  thread('long-plan', 'Forty weeks', 'Work out the year, step by step', shows('Work out week 1 in')),
  thread('questions', 'Printed tables', 'Make tables to print, and ask me how', async (main) => {
    await main.getByRole('button', { name: 'Almvik' }).click();
    await main.getByRole('button', { name: 'PDF' }).click();
  }),
  thread('secret', 'Tide service', 'Please log in to the tide service', (main, { t }) =>
    main.getByLabel(t('agent.request.value'), { exact: true }).fill('spring-tide'),
  ),
  thread('waiting', 'Harbour list', 'Sort the harbours, then run the tests', async (main, { t }) => {
    await main.getByRole('button', { name: t('agent.turn.allow-once') }).waitFor();
    await main.locator('[role="textbox"][aria-multiline]').fill('And add the new pier in Almvik');
    await main.page().keyboard.press('Enter');
    await main.getByRole('button', { name: t('chat.queue.withdraw'), exact: true }).waitFor();
  }),
  thread('limit', 'A year of tables', 'Print the whole year, until you hit the limit', (main, { t }) =>
    main.getByRole('button', { name: t('agent.limit.remind') }).waitFor(),
  ),
  thread('finished', 'Autumn report', 'Write a report on the autumn tides', async (main, visit) => {
    await main.getByRole('button', { name: visit.t('agent.turn.allow-once') }).click();
    await main.getByRole('button', steps(visit, 4)).click();
  }),
];
