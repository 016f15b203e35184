import type { TextKey } from '../../../catalogs/translator.ts';
import { openSettingsPage } from '../settings-page.ts';
import type { Stop, Visit } from '../stop.ts';

const inPage = ({ window }: Visit) => window.getByRole('main');

/** A page, with what is there once it is drawn. */
const page = (name: string, label: TextKey, shows: TextKey): Stop => ({
  name: `settings-${name}`,
  async reach(visit) {
    await openSettingsPage(visit, label);
    await inPage(visit).getByText(visit.t(shows)).first().waitFor();
    return visit.window;
  },
});

const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

export const SETTINGS: Stop[] = [
  page('general', 'settings.pane.general', 'settings.shortcuts.open'),
  {
    name: 'settings-general-refused',
    async reach(visit) {
      const { window, t } = visit;
      await openSettingsPage(visit, 'settings.pane.general');
      const title = t('settings.shortcuts.open');
      await inPage(visit)
        .getByRole('button', { name: new RegExp(`^(?=.*${title}).*[+⌃⌥]`) })
        .click();
      await window.keyboard.press('Shift+K');
      await inPage(visit).getByRole('alert').waitFor();
      return window;
    },
    leave: pressEscape,
  },
  page('meetings', 'settings.pane.meetings', 'settings.meetings.apps.other'),
  {
    name: 'settings-meetings-language',
    async reach(visit) {
      const { window, t } = visit;
      await openSettingsPage(visit, 'settings.pane.meetings');
      const title = t('settings.meetings.language.title');
      await inPage(visit).getByRole('button', { name: title }).click();
      await window.getByRole('dialog', { name: title }).getByRole('radio', { checked: true }).waitFor();
      return window;
    },
    leave: pressEscape,
  },
  page('dictation', 'settings.pane.dictation', 'dictation.settings.shortcuts.hold'),
  {
    name: 'settings-dictation-cleanup',
    async reach(visit) {
      await openSettingsPage(visit, 'settings.pane.dictation');
      const cards = inPage(visit).getByRole('radiogroup', {
        name: visit.t('dictation.settings.cleanup.title'),
      });
      await cards.evaluate((element) => element.scrollIntoView({ block: 'start' }));
      return visit.window;
    },
  },
  page('sessions', 'settings.pane.sessions', 'vocabulary.note'),
  {
    name: 'settings-sessions-word',
    async reach(visit) {
      const { window, t } = visit;
      await openSettingsPage(visit, 'settings.pane.sessions');
      await inPage(visit)
        .getByRole('button', { name: t('vocabulary.add') })
        .click();
      await window.keyboard.insertText('Aoyama <Tours>');
      await window.keyboard.press('Enter');
      await inPage(visit).getByRole('alert').waitFor();
      return window;
    },
    leave: pressEscape,
  },
  page('todos', 'settings.pane.todos', 'settings.todos.done-window.note'),
  page('files', 'settings.pane.files', 'storage.notes-stay'),
  page('privacy', 'settings.pane.privacy', 'settings.ai-data-sharing.detail'),
  page('help', 'settings.pane.help', 'settings.help.guide'),
];
