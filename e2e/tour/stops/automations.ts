/*
 * Stops in the automations section: a finished one with its runs, a schedule being changed, a new
 * one being written, and the empty list. Each goes through openSection, which leaves the section
 * and comes back, and show then picks one automation by its title. The last stop empties the
 * account's list, so the ones that need an automation have to come before it.
 */
import type { Stop, Visit } from '../stop.ts';

/**
 * exact counts for plain strings only; Playwright ignores it for a regular expression.
 */
const button = ({ window }: Visit, name: string | RegExp) =>
  window.getByRole('main').getByRole('button', { name, exact: true });

/** By way of another section, so that the list is read anew. */
async function openSection({ window, t }: Visit) {
  for (const name of [t('tabs.files'), t('tabs.automations')]) {
    await window.getByRole('navigation').getByRole('button', { name }).first().click();
    // Waits for each heading before going on, so that the other section has really been shown in
    // between. It needn't be visible, only present.
    await window.getByRole('main').getByRole('heading', { name }).first().waitFor({ state: 'attached' });
  }
}

async function show(visit: Visit, title: string) {
  await openSection(visit);
  await visit.window.getByRole('option', { name: title }).click();
  await visit.window.getByRole('region', { name: title }).waitFor();
}

const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

export const AUTOMATIONS: Stop[] = [
  {
    name: 'automations',
    async reach(visit) {
      const { window, t } = visit;
      await show(visit, 'What did I promise?');
      await button(visit, t('automations.ended', { count: 1 })).click();
      await window.getByRole('region', { name: t('automations.runs') }).waitFor();
      return window;
    },
  },
  {
    name: 'automations-schedule',
    async reach(visit) {
      const { window, t } = visit;
      await show(visit, 'What we decided this week');
      // Only the beginning is matched, because the button's name goes on after the field's label.
      await button(visit, new RegExp(`^${t('automations.field.schedule')}`)).click();
      await window.getByLabel(t('automations.repeat'), { exact: true }).selectOption('monthly');
      await window.getByLabel(t('automations.day-of-month'), { exact: true }).selectOption('31');
      return window;
    },
    leave: pressEscape,
  },
  {
    name: 'automations-new',
    async reach(visit) {
      const { window, t } = visit;
      await openSection(visit);
      await button(visit, t('automations.new')).click();
      // Goes to whatever has the focus, so the click before must have put it in the text field.
      await window.keyboard.insertText('Sum up what the harbours wrote today, and what waits for my answer.');
      return window;
    },
    leave: pressEscape,
  },
  {
    name: 'automations-empty',
    async reach(visit) {
      const { window, services, t } = visit;
      // Empties the array in place, in the services' own data. Going through the section again
      // then makes the window read the empty list.
      services.accountOf('user_mika').automations.length = 0;
      await openSection(visit);
      await window.getByText(t('automations.empty')).waitFor();
      return window;
    },
  },
];
