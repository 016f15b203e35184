/** The pages about the account itself and the agents of its computers. */
import { encodePng } from '../../../standins/png.ts';
import { openSettingsPage } from '../settings-page.ts';
import type { Stop, Visit } from '../stop.ts';

const SIZE = { width: 300, height: 200 };
/** From evening to night. */
const PICTURE = encodePng({
  ...SIZE,
  data: Uint8Array.from({ length: SIZE.width * SIZE.height * 4 }, (_, place) =>
    place % 4 === 3 ? 255 : 220 - Math.floor(place / (SIZE.width * 6)),
  ),
});

const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

export const SETTINGS_OWN: Stop[] = [
  {
    name: 'settings-account',
    async reach(visit) {
      await openSettingsPage(visit, 'settings.pane.account');
      await visit.window.getByRole('region', { name: visit.t('settings.plan.label') }).waitFor();
      return visit.window;
    },
  },
  {
    name: 'settings-account-photo',
    async reach(visit) {
      const { window, t } = visit;
      await openSettingsPage(visit, 'settings.pane.account');
      await window
        .getByLabel(t('account.profile.choose-photo'))
        .setInputFiles({ name: 'me.png', mimeType: 'image/png', buffer: PICTURE });
      await window
        .getByRole('dialog')
        .getByRole('button', { name: t('common.save'), disabled: false })
        .waitFor();
      return window;
    },
    leave: pressEscape,
  },
  {
    name: 'settings-agents',
    async reach(visit) {
      await openSettingsPage(visit, 'settings.pane.agents');
      await visit.window.getByText(visit.t('agents.folders.note')).waitFor();
      return visit.window;
    },
  },
  {
    name: 'settings-agents-add',
    async reach(visit) {
      const { window, t } = visit;
      await openSettingsPage(visit, 'settings.pane.agents');
      await window.getByRole('button', { name: t('agents.acp.add') }).click();
      await window.getByRole('dialog').getByLabel(t('agents.acp.sheet.name')).fill('quill');
      return window;
    },
    leave: pressEscape,
  },
];
