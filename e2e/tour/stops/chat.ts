/*
 * Stops for the main chat: empty, in the middle of a reply, beside a pane, with threads and with
 * its menu open. Some write into a new thread, as a person would; others put a finished chat into
 * the services first and then open it by its title. The stop with the running reply pauses the
 * services' chat, and its leave must set it going again.
 */
import type { StoredRecord } from '../../../main/base/values/stored-values.ts';
import { namedId } from '../../../standins/services/accounts/named-id.ts';
import { addChatOf } from '../../chat/card-stories.ts';
import { addCrewChat, CREW } from '../../chat/crew-story.ts';
import { feedOf, openChat } from '../../chat/long-chat.ts';
import type { Stop, Visit } from '../stop.ts';

const PROPOSAL = 'Write the winter proposal for Fjordhamn';

/**
 * Goes through the main chat, because the button for a new topic is found there. The suggestions
 * appear in a thread without messages, so they show that the new one is ready.
 */
async function openNewThread({ window, t }: Visit) {
  await window
    .getByRole('navigation')
    .getByRole('button', { name: t('sidebar.main-chat') })
    .first()
    .click();
  await window
    .getByRole('main')
    .getByRole('button', { name: t('chat.new-topic'), exact: true })
    .click();
  await window.getByRole('group', { name: t('chat.suggestions') }).waitFor();
}

async function write({ window, t }: Visit, words: string) {
  const field = window.getByRole('textbox', { name: t('chat.message-noriva') });
  await field.click();
  // Inserts the text in one go, without a key press for each letter.
  await window.keyboard.insertText(words);
  await field.press('Enter');
  // The words move from the field to the feed when the message is sent, so a second message can
  // safely follow in order.
  await feedOf(window).getByText(words).waitFor();
}

/** A chat that tells of one run. */
async function openNews({ window, services }: Visit, title: string, card: StoredRecord) {
  // The card comes last, so it can replace the kind or the time given here.
  const workCard = { version: 1, kind: 'todo', at: new Date().toISOString(), ...card };
  addChatOf(services, title, [{ you: 'How far is it?', reply: 'It waits for you.', facts: { workCard } }]);
  await openChat(window, title);
}

export const CHAT: Stop[] = [
  {
    name: 'chat-empty',
    async reach(visit) {
      await openNewThread(visit);
      return visit.window;
    },
  },
  {
    name: 'chat-running',
    async reach(visit) {
      const { window, services } = visit;
      await openNewThread(visit);
      await write(visit, 'Is there anything about the berths that needs me today? Take your time.');
      // The reply has to have got this far before it is paused, or the picture would show a turn
      // with nothing in it yet.
      await feedOf(window).getByText('winter prices').first().waitFor();
      // Holds the reply where it is. The second message is then written while the first is still
      // being answered, and that state stays for as long as it is looked at.
      services.chat.pause();
      await write(visit, 'Leave out the north pier, Jonas has that.');
      return window;
    },
    // Without this, replies would stay held back for the stops that follow.
    leave: async ({ services }) => services.chat.resume(),
  },
  {
    name: 'chat-pane',
    async reach(visit) {
      await openNews(visit, 'The winter offer', {
        point: 'needs_you',
        title: PROPOSAL,
        summary: 'A first version is ready.',
        runSessionId: namedId('proposal for ingrid'),
        inboxItemId: namedId('todo winter proposal'),
      });
      await feedOf(visit.window).getByText(PROPOSAL).click();
      // The price stands in the conversation itself, so the pane has loaded and isn't just open.
      await visit.window.locator('#companion-pane').getByText('2,160 euros').waitFor();
      return visit.window;
    },
  },
  {
    name: 'chat-agent-asks',
    async reach(visit) {
      await openNews(visit, 'The price list', {
        point: 'handed_off',
        agent: 'codex',
        title: 'Winter prices for each harbour',
        runSessionId: namedId('winter table'),
        inboxItemId: namedId('todo winter proposal'),
      });
      // The button leads from the card to the agent's conversation; here it is only waited for,
      // not pressed.
      await feedOf(visit.window)
        .getByRole('button', { name: visit.t('chat.open-conversation') })
        .waitFor();
      return visit.window;
    },
  },
  {
    name: 'chat-with-threads',
    async reach({ window, services, t }) {
      // The chat must be in the services before it is looked for.
      addCrewChat(services);
      await openChat(window, CREW);
      // Waits for a thread that is at work, since the feed may show before its threads do.
      await feedOf(window).getByText(t('room.is-working')).waitFor();
      return window;
    },
  },
  {
    name: 'chat-menu',
    async reach({ window, t }) {
      await openChat(window, 'Release notes for 2.4');
      await window
        .getByRole('main')
        .getByRole('button', { name: t('agent.more'), exact: true })
        .click();
      await window.getByRole('menu').waitFor();
      return window;
    },
    // An open menu would take the next stop's first click.
    leave: ({ window }) => window.keyboard.press('Escape'),
  },
];
