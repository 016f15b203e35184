/*
 * Visits a session's transcript, its speakers, the sharing of a link, the search and the activity
 * page. Most stops start from the sidebar or the account's menu and so can follow anything.
 * `transcript-who` is the exception: it opens no session and works on the transcript that the stop
 * before it left on screen. What lies over the window is closed with Escape on leaving, so the
 * next stop can reach the sidebar.
 */
import { accountOf } from '../../person.ts';
import type { Stop, Visit } from '../stop.ts';

async function openSession({ window, t }: Visit, title: string) {
  await window
    .getByRole('navigation')
    .getByRole('button', { name: t('tabs.sessions') })
    .first()
    .click();
  await window.getByRole('option', { name: title }).click();
  // The row and the opened session bear the same title, so the search is kept to the region inside
  // `main`. `openTranscript` relies on this wait.
  await window.getByRole('main').getByRole('region', { name: title }).waitFor();
}

/** Its own tab where there is no room for a panel. */
async function openTranscript({ window, t }: Visit) {
  const tab = window.getByRole('tab', { name: t('sessions.tabs.transcript') });
  // This check does not wait, so the session must be on screen by now; otherwise a tab that comes
  // late would be missed.
  if (await tab.isVisible()) await tab.click();
  await window.getByRole('list', { name: t('live-meeting.transcript') }).waitFor();
}

const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

export const HEARING_AND_FINDING: Stop[] = [
  {
    name: 'transcript',
    async reach(visit) {
      const { window, t } = visit;
      await openSession(visit, 'Weekly planning');
      await openTranscript(visit);
      // Playwright clicks the middle of an element, so this seeks to about halfway through the
      // recording.
      await window.getByRole('slider', { name: t('player.seek') }).click();
      // `and` asks for one element that is both: an entry of the list, and the one marked as
      // current.
      await window.getByRole('listitem').and(window.locator('[aria-current]')).waitFor();
      return window;
    },
  },
  {
    name: 'transcript-who',
    async reach({ window, t }) {
      const speakers = window.getByRole('group', { name: t('speakers.label') });
      // The first click picks the last speaker not yet chosen. The second goes to the button that
      // is now pressed, which opens the search for a person. It needs exactly one pressed button,
      // since Playwright refuses to click when a locator finds several.
      await speakers.getByRole('button', { pressed: false }).last().click();
      await speakers.getByRole('button', { pressed: true }).click();
      await window.getByRole('searchbox', { name: t('people.search') }).waitFor();
      return window;
    },
    leave: pressEscape,
  },
  {
    name: 'share-link',
    async reach(visit) {
      const { window, t } = visit;
      await openSession(visit, 'Weekly planning');
      await window.getByRole('button', { name: t('session-actions.share'), exact: true }).click();
      await window.getByRole('menuitem', { name: t('menu.ctx.share-link') }).click();
      // The button to copy is the sign that the link's own view has replaced the menu.
      await window.getByRole('button', { name: t('share.link.copy') }).waitFor();
      return window;
    },
    leave: pressEscape,
  },
  {
    name: 'search',
    async reach({ window, t }) {
      await window
        .getByRole('navigation')
        .getByRole('button', { name: t('sidebar.search') })
        .first()
        .click();
      // `fill` sets the whole text at once and replaces an earlier search. The results are waited
      // for as a list, whatever is in it.
      await window.getByRole('combobox', { name: t('search.label') }).fill('waiting list');
      await window.getByRole('listbox', { name: t('search.results') }).waitFor();
      return window;
    },
    leave: pressEscape,
  },
  {
    name: 'activity',
    async reach({ window, t }) {
      await accountOf(window).click();
      await window.getByRole('menuitem', { name: t('account.settings') }).click();
      // Named, because the sidebar is a navigation too and has buttons of its own.
      const pages = window.getByRole('navigation', { name: t('settings.pages') });
      await pages.getByRole('button', { name: t('settings.pane.account'), exact: true }).click();
      await window
        .getByRole('region', { name: t('activity.title') })
        .getByRole('button')
        .click();
      // The footnote belongs to what the button opens, so seeing it means that the month is there.
      await window.getByText(t('activity.month.footnote')).waitFor();
      return window;
    },
  },
];
