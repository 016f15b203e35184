import type { TextKey } from '../../../catalogs/translator.ts';
import type { Stop, Visit } from '../stop.ts';
import { resting } from './meeting-panel-ways.ts';

async function openSection({ window, t }: Visit) {
  await window
    .getByRole('navigation')
    .getByRole('button', { name: t('tabs.sessions') })
    .first()
    .click();
  await window.getByRole('listbox', { name: t('sessions.title') }).waitFor();
}

/** A session near one end of the list, once something that it holds is there. */
function session(name: string, end: 'Home' | 'End', title: string, shows: (visit: Visit) => string): Stop {
  return {
    name: `session-${name}`,
    async reach(visit) {
      const { window } = visit;
      await openSection(visit);
      await window.getByRole('listbox').press(end);
      await window.getByRole('option', { name: title }).click();
      await window.getByRole('region', { name: title }).getByText(shows(visit)).first().waitFor();
      return window;
    },
  };
}

/** What was shown last, without the list beside it. */
function alone(name: string, only?: Stop['only']): Stop {
  const toggleList = ({ window, t }: Visit) =>
    window
      .getByRole('button', { name: new RegExp(`^(${t('ui.hide-list')}|${t('app.show-list')})$`) })
      .click();
  return {
    name,
    only,
    async reach(visit) {
      await toggleList(visit);
      return visit.window;
    },
    leave: toggleList,
  };
}

/** The meeting under way, on one of its two pages. */
function live(tab: 'notes' | 'transcript', shows: string): Stop {
  return {
    name: `live-${tab}`,
    only: 'win32',
    async reach(visit) {
      const { window, t } = visit;
      await resting(visit);
      await window
        .getByRole('navigation')
        .getByRole('button', { name: t('sessions.listening') })
        .click();
      const choice = window.getByRole('tab', { name: t(`live-meeting.${tab}` satisfies TextKey) });
      await window.getByRole('button', { name: t('tray.end-meeting') }).waitFor();
      if (await choice.isVisible()) await choice.click();
      await window.getByRole('main').getByText(shows).first().waitFor();
      return window;
    },
  };
}

export const SESSIONS: Stop[] = [
  session('failed', 'End', 'Panel at the harbour fair', ({ t }) => t('processing.too-large.detail')),
  session('notes', 'Home', 'Weekly planning', () => 'calendar'),
  {
    name: 'session-follow-ups',
    async reach({ window, t }) {
      await window.getByRole('tab', { name: t('sessions.tabs.follow-ups') }).click();
      await window.getByRole('heading', { name: t('sessions.from-session') }).waitFor();
      return window;
    },
  },
  {
    name: 'sessions-selected',
    async reach(visit) {
      const { window } = visit;
      await openSection(visit);
      await window.getByRole('option', { name: 'Stand-up' }).click();
      await window.getByRole('option', { name: '1:1 with Tomás' }).click({ modifiers: ['Shift'] });
      await window.getByRole('toolbar').waitFor();
      return window;
    },
    leave: ({ window }) => window.keyboard.press('Escape'),
  },
  alone('session-alone'),
  live('notes', 'Zoom'),
  live('transcript', 'passed yesterday'),
  alone('live-alone', 'win32'),
];
