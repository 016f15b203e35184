/*
 * Stops in and around a single thread: its menus, its files, its brief, background work and
 * refused calls. Most begin with open, which finds a thread in the sidebar and waits until its
 * words are drawn; others start a thread in the shared example project or go by way of the main
 * chat. Stops that end with a menu or dialog open have closeLayer as their leave, so that the next
 * stop can reach the sidebar.
 */
import type { Locator } from 'playwright-core';
import { shareExampleProject } from '../../agents/example-project.ts';
import type { Stop, Visit } from '../stop.ts';

const CSV_EXPORT = 'Export bookings as CSV';

/**
 * Answers the main region, so that callers search there and don't hit the same words in the
 * sidebar.
 */
export async function open({ window, t }: Visit, title: string, words: string): Promise<Locator> {
  const sidebar = window.getByRole('navigation');
  const row = sidebar.getByText(title, { exact: true }).first();
  // The count is filled in as 0 and then swapped for digits: a text like “Show 0 more” becomes
  // /Show \d+ more/, which fits whatever number is shown.
  const more = sidebar.getByText(new RegExp(t('sidebar.show-more', { count: 0 }).replace('0', '\\d+')));
  // isVisible below doesn't wait. Without this, a sidebar that is still loading would look like
  // one that hides the row.
  await row.or(more).first().waitFor();
  if (!(await row.isVisible())) await more.click();
  await row.click();
  const main = window.getByRole('main');
  await main.getByRole('heading', { name: title }).waitFor();
  // The heading can be there before the messages, so a piece of the conversation is awaited too.
  await main.getByText(words).first().waitFor();
  return main;
}

export async function closeLayer({ window }: Visit) {
  await window.keyboard.press('Escape');
  // Passes at once if neither is open.
  await window.getByRole('menu').or(window.getByRole('dialog')).waitFor({ state: 'detached' });
}

/**
 * The label only has to begin the button's name, since the name may go on with the current choice.
 * The “more” menu adds a $ to its label to ask for the whole name.
 */
function menu(name: string, label: (visit: Visit) => string): Stop {
  return {
    name: `thread-${name}-menu`,
    async reach(visit) {
      const main = await open(visit, CSV_EXPORT, 'CSV');
      await main
        .getByRole('button', { name: new RegExp(`^${label(visit)}`) })
        .first()
        .click();
      await main.getByRole('menu').waitFor();
      return visit.window;
    },
    leave: closeLayer,
  };
}

export const AROUND_A_THREAD: Stop[] = [
  menu('model', ({ t }) => t('agent.model-effort')),
  menu('folder', ({ t }) => t('agent.folder.label')),
  menu('more', ({ t }) => `${t('agent.more')}$`),
  {
    name: 'thread-files',
    async reach(visit) {
      const { window, t } = visit;
      const main = await open(visit, 'Why the tests take nine minutes', 'minutes');
      const toggle = main.getByRole('button', { name: t('agent.column-show') });
      // The column may be open or closed, depending on the stop before. Waiting for either sign of
      // it makes the check below reliable.
      await toggle.or(main.getByRole('tab')).first().waitFor();
      if (await toggle.isVisible()) await toggle.click();
      await main.getByRole('tab', { name: t('agent.files') }).click();
      // The file view is drawn outside the main region, hence the search in the whole window.
      await window.locator('#views-over-page img').waitFor();
      return window;
    },
  },
  {
    name: 'thread-brief',
    async reach(visit) {
      const { window, t } = visit;
      const main = await open(visit, 'Release notes for 2.4', '2.4');
      const saved = main.getByRole('button', { name: t('chat.feedback.good') });
      // count doesn't wait, so the replies that are already saved have to be there first, or it
      // could answer 0.
      await saved.first().waitFor({ state: 'attached' });
      // Counted before the message is sent. With 3 saved replies, nth(3) below is the fourth,
      // which is the new one.
      const before = await saved.count();
      await main.getByRole('textbox').fill('Ask Claude to check the links');
      await window.keyboard.press('Enter');
      // The saved reply takes the place of the one that streamed, and of whatever was opened in it.
      await saved.nth(before).waitFor({ state: 'attached' });
      // The last one belongs to the newest reply.
      await main
        .getByRole('button', { name: t('room.not-yet-count', { count: 1 }) })
        .last()
        .click();
      await main
        .getByRole('dialog')
        .getByRole('button', { name: t('work.brief.words') })
        .click();
      await main.getByText('“check the links”').waitFor();
      return window;
    },
    leave: closeLayer,
  },
  {
    name: 'thread-beside-a-chat',
    async reach({ window, t }) {
      await window.getByRole('navigation').getByText(t('chat.main-chat')).first().click();
      await window.getByRole('main').getByRole('button', { name: 'Why the tests take' }).first().click();
      // With an empty name only the fixed words of the label remain, and they match as part of the
      // full one.
      const pane = window.getByRole('region', { name: t('agent.views.from-noriva', { name: '' }).trim() });
      await pane.getByText('148 times').waitFor();
      return window;
    },
  },
  {
    name: 'thread-companion',
    async reach(visit) {
      await open(visit, 'Tovra', 'ten to eleven');
      return visit.window;
    },
  },
  {
    name: 'thread-companion-refused',
    async reach(visit) {
      const main = await open(visit, 'Tovra', 'ten to eleven');
      await main.getByRole('textbox').fill('Refuse the call from the boatyard');
      await visit.window.keyboard.press('Enter');
      // The failed call is what this stop is about, so the reply alone isn't enough to wait for.
      await main.locator('[data-status="failed"]').waitFor();
      return visit.window;
    },
  },
  {
    name: 'thread-background',
    async reach(visit) {
      const { window, t } = visit;
      const main = window.getByRole('main');
      const project = await shareExampleProject(visit);
      const { say } = await project.openThread('New readings', 'Watch for new readings');
      await main.getByRole('button', { name: t('agent.turn.allow-once') }).click();
      // The first job has to be counted before the second message goes out, so that the line can
      // reach 2 afterwards.
      await main.getByRole('button', { name: t('agent.background.line', { count: 1 }) }).waitFor();
      await say('And watch the second gauge too');
      await main.getByRole('button', { name: t('agent.turn.allow-once') }).click();
      // The second time these words appear, counted from 0.
      await main.getByText('I ticked it off').nth(1).waitFor();
      await main.getByRole('button', { name: t('agent.background.line', { count: 2 }) }).click();
      const list = main.getByRole('dialog');
      // Stops just one of the two, so that the list shows running and finished work together.
      await list
        .getByRole('button', { name: t('agent.stop') })
        .first()
        .click();
      await list.getByText(t('agent.background.finished-section', { count: 1 })).waitFor();
      return window;
    },
    leave: closeLayer,
  },
  {
    name: 'thread-install-prompt',
    async reach(visit) {
      const { window, t } = visit;
      const project = await shareExampleProject(visit);
      await project.openThread('Spring cleaning', 'Please uninstall yourself');
      await window.getByRole('button', { name: t('agents.install-name', { name: 'Claude' }) }).waitFor();
      return window;
    },
  },
];
