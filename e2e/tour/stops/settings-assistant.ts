import type { TextKey } from '../../../catalogs/translator.ts';
import { openSettingsPage } from '../settings-page.ts';
import type { Stop, Visit } from '../stop.ts';

const button = ({ window }: Visit, name: string | RegExp) => window.getByRole('button', { name }).first();

const pressEscape = ({ window }: Visit) => window.keyboard.press('Escape');

interface Place {
  name: string;
  page: TextKey;
  /** From the page on. */
  go?: (visit: Visit) => Promise<unknown>;
  /** What is there once it is drawn. */
  shows: (visit: Visit) => string;
  leave?: Stop['leave'];
}

const stopAt = ({ name, page, go, shows, leave }: Place): Stop => ({
  name,
  async reach(visit) {
    await openSettingsPage(visit, page);
    await go?.(visit);
    await visit.window.getByText(shows(visit)).first().waitFor();
    return visit.window;
  },
  leave,
});

export const SETTINGS_ASSISTANT: Stop[] = [
  stopAt({
    name: 'settings-people',
    page: 'settings.pane.people',
    shows: ({ t }) => t('people.on-noriva-footnote'),
  }),
  stopAt({
    name: 'settings-person',
    page: 'settings.pane.people',
    go: (visit) => button(visit, /^Sato Ken/).click(),
    shows: ({ t }) => t('people.suggestion.question', { relationship: 'Customer' }),
  }),
  stopAt({
    name: 'settings-noriva-ai',
    page: 'settings.pane.noriva-ai',
    shows: () => 'Google Calendar',
  }),
  stopAt({
    name: 'settings-connectors',
    page: 'settings.pane.noriva-ai',
    go: (visit) => button(visit, visit.t('connectors.browse')).click(),
    shows: ({ t }) => t('connectors.popular'),
  }),
  stopAt({
    name: 'settings-connector',
    page: 'settings.pane.noriva-ai',
    async go(visit) {
      await button(visit, visit.t('connectors.browse')).click();
      await button(visit, /^Notion/).click();
    },
    shows: ({ t }) => t('connectors.account-needs-reconnect'),
    leave: pressEscape,
  }),
  stopAt({
    name: 'settings-memory',
    page: 'settings.pane.noriva-ai',
    go: (visit) => button(visit, visit.t('noriva-ai.memory.title')).click(),
    shows: ({ t }) => t('memory.clear-hint'),
  }),
  stopAt({
    name: 'settings-memory-import',
    page: 'settings.pane.noriva-ai',
    async go(visit) {
      const { window, t } = visit;
      await button(visit, t('noriva-ai.memory.title')).click();
      await button(visit, t('memory.transfer.import-row')).click();
      await window
        .getByLabel(t('memory.import.answer-label'))
        .fill('- Sails a small boat\n- Always answer in English\n- Cormoran');
      await button(visit, t('memory.import.continue')).click();
    },
    shows: ({ t }) => t('memory.import.vocabulary-switch'),
  }),
  stopAt({
    name: 'settings-other-apps',
    page: 'settings.pane.noriva-ai',
    async go(visit) {
      await button(visit, visit.t('noriva-ai.other-apps.title')).click();
      await button(visit, 'Gemini').click();
    },
    shows: ({ t }) => t('other-apps.verify'),
    leave: pressEscape,
  }),
  stopAt({
    name: 'settings-main-chat',
    page: 'settings.pane.main-chat',
    shows: () => 'Claude Code',
  }),
  stopAt({
    name: 'settings-main-chat-threads',
    page: 'settings.pane.main-chat',
    go: (visit) => button(visit, visit.t('main-chat.use-another')).click(),
    shows: ({ t }) => t('main-chat.new-thread', { agent: 'Noriva' }),
    leave: pressEscape,
  }),
];
