/*
 * Stops for the cards a reply can carry in a chat: mail drafts, approvals, choices, files, places,
 * receipts and runs. Each adds a chat of its own to the services with chatOf, and the facts of an
 * exchange decide which cards appear. Two stops also write a message and wait for the answer,
 * since their card comes with a live reply. Titles should differ from stop to stop, because a chat
 * is opened by its title.
 */
import type { Locator } from 'playwright-core';
import type { StoredRecord } from '../../../main/base/values/stored-values.ts';
import type { Exchange } from '../../../standins/services/accounts/chats.ts';
import { mailToApprove, PLACES_FOR_LUNCH } from '../../../standins/services/accounts/mika/reply-facts.ts';
import { namedId } from '../../../standins/services/accounts/named-id.ts';
import { addChatOf, approving, asking, INVITATION } from '../../chat/card-stories.ts';
import { feedOf, openChat, write } from '../../chat/long-chat.ts';
import type { Stop, Visit } from '../stop.ts';

/**
 * Answers the feed once the first question is in it. Cards may still be on their way then, so
 * stops that need one wait for it themselves.
 */
async function chatOf(
  { services, window }: Visit,
  title: string,
  ...exchanges: Exchange[]
): Promise<Locator> {
  // Has to come before openChat, which looks for the title.
  addChatOf(services, title, exchanges);
  await openChat(window, title);
  await feedOf(window)
    .getByText(exchanges[0]?.you ?? '')
    .waitFor();
  return feedOf(window);
}

/**
 * Exact, so that a name which is part of a longer one doesn't match both buttons.
 */
const button = (place: Locator, name: string) => place.getByRole('button', { name, exact: true });

function run(title: string, card: StoredRecord): StoredRecord {
  // 600,000 milliseconds, so the run is told as ten minutes old whenever the tour is taken.
  const at = new Date(Date.now() - 600_000).toISOString();
  // The card is spread last and can replace what stands before it. The slow tests bring a
  // runSessionId of their own; the winter prices keep the one made from their title.
  return { workCard: { version: 1, kind: 'todo', runSessionId: namedId(title), title, at, ...card } };
}

/**
 * mailToApprove is called for each exchange, so the two mail stops make separate requests.
 */
const mailTo = (you: string): Exchange => ({
  you,
  reply: 'Here is a short one. It leaves the price out, since you wanted to tell her yourself.',
  facts: { requestedAuthorizations: [mailToApprove()] },
});

/**
 * Starts from the invitation and replaces what a deletion shows differently, with a table as its
 * attribute and a warning. It serves both as a request to approve and, with an error added, as a
 * failed action.
 */
const CLEAR_OUT = {
  ...INVITATION,
  slug: 'GOOGLESHEETS_CLEAR_ROWS',
  toolkit: 'googlesheets',
  toolkitName: 'Google Sheets',
  template: 'delete',
  title: { 'en-US': 'Delete rows' },
  slots: { target: { kind: 'text', text: 'Berths 2025' } },
  attributes: [
    {
      param: 'rows',
      label: { 'en-US': 'Rows' },
      value: {
        kind: 'table',
        columns: ['Berth', 'Boat', 'Left on'],
        rows: [
          ['A 12', 'Havørn', '3 October'],
          ['C 4', 'Petite Sirène', '19 October'],
        ],
      },
    },
  ],
  warnings: ['permanent'],
};

export const CHAT_CARDS: Stop[] = [
  {
    name: 'cards-mail',
    async reach(visit) {
      const feed = await chatOf(
        visit,
        'Mail to Ingrid',
        mailTo('Tell Ingrid that the proposal comes this week.'),
      );
      // The send button is part of the draft, so its presence tells that the card is drawn.
      await button(feed, visit.t('proposals.draft.send')).waitFor();
      return visit.window;
    },
  },
  {
    name: 'cards-mail-edited',
    async reach(visit) {
      const feed = await chatOf(visit, 'A word to Ingrid', mailTo('Let Ingrid know when to expect it.'));
      await button(feed, visit.t('proposals.draft.edit')).click();
      // Editing can make the card taller than the window, and the picture should include its
      // buttons.
      await button(feed, visit.t('proposals.draft.send')).scrollIntoViewIfNeeded();
      return visit.window;
    },
  },
  {
    name: 'cards-approval',
    async reach(visit) {
      await chatOf(visit, 'Call with Fjordhamn', {
        you: 'Set up a call with Ingrid and Jonas on Thursday.',
        reply: 'All three of you are free at ten.',
        facts: approving('Create this event?', INVITATION, 'Ingrid and Jonas get an invitation.'),
      });
      return visit.window;
    },
  },
  {
    name: 'cards-warning-and-choice',
    async reach(visit) {
      // The question is kept apart from its content, which is added below with bold markup to show
      // that formatted text sits well above the options.
      const choice = { prompt: 'Which list is next?', options: ['Guests', 'Winter storage'], freeText: true };
      await chatOf(
        visit,
        'Tidy the berth lists',
        {
          you: 'Take out the boats that have left.',
          reply: 'There are two.',
          facts: approving('Delete these rows?', CLEAR_OUT),
        },
        {
          you: 'Then go on.',
          reply: 'Two lists remain.',
          facts: asking({ ...choice, content: 'Both changed **this week**.' }),
        },
      );
      return visit.window;
    },
  },
  {
    name: 'cards-file',
    async reach(visit) {
      const { window, t } = visit;
      const feed = await chatOf(visit, 'News of the release', {
        you: 'Is 2.4 out?',
        reply: 'Since this morning.',
      });
      await write(window, 'Write a file about the release', t('chat.message-noriva'));
      // The reply that came with the chat has the first of these buttons, at 0. The one at 1
      // appears with the answer to the message just written.
      await button(feed, t('chat.feedback.good')).nth(1).waitFor({ state: 'attached' });
      // The card is only a button until it is clicked; the heading below comes from the opened
      // file.
      await button(feed, 'About the release.md').click();
      await feed.getByRole('heading', { name: 'About the release' }).waitFor();
      return window;
    },
  },
  {
    name: 'cards-connector',
    async reach(visit) {
      const { window, t } = visit;
      const feed = await chatOf(visit, 'Tell the team', { you: 'Does the team know?', reply: 'Not yet.' });
      await write(window, 'Post it in Slack', t('chat.message-noriva'));
      // As in the file stop, the second button marks the new answer as complete.
      await button(feed, t('chat.feedback.good')).nth(1).waitFor({ state: 'attached' });
      return window;
    },
  },
  {
    name: 'cards-places',
    async reach(visit) {
      const feed = await chatOf(visit, 'Lunch on Friday', {
        you: 'Where can six of us have lunch?',
        reply: 'Three that are open now. **Trattoria Mole** is the nearest, four minutes on foot.',
        facts: { places: [PLACES_FOR_LUNCH] },
      });
      // Looks for the third place's number inside the map button, so the picture isn't taken
      // before the map has its marks.
      await button(feed, visit.t('noriva-ai.places.map-open')).locator('[data-number="3"]').waitFor();
      return visit.window;
    },
  },
  {
    name: 'cards-receipts',
    async reach(visit) {
      // One reply with three outcomes: something saved to memory as a step, an action that went
      // through, and one that failed.
      const remembered = { target: 'profile', content: '- Ingrid prefers calls before noon.' };
      const failed = { ...CLEAR_OUT, error: 'The sheet is protected by its owner.' };
      await chatOf(visit, 'After the call', {
        you: 'Book the follow-up and clear the old rows.',
        steps: [{ tool: 'memory_save', args: remembered, result: { status: 'ok', target: 'profile' } }],
        reply: 'The follow-up is booked. I couldn’t change the sheet.',
        facts: {
          actionReceipts: [INVITATION],
          actionFailures: [failed],
        },
      });
      return visit.window;
    },
  },
  {
    name: 'cards-work',
    async reach(visit) {
      const summary = 'Two of them start a database for every case.';
      // Names an agent and the session of its run, which the expanded card shows as a
      // conversation. The prices below have neither an agent nor a session of their own.
      const tests = { point: 'done', agent: 'claude', runSessionId: namedId('slow tests'), summary };
      const prices = { point: 'done', summary: 'Four harbours, with last year’s prices beside them.' };
      const feed = await chatOf(
        visit,
        'Work under way',
        { you: 'How is the table?', reply: 'It’s done.', facts: run('Table of winter prices', prices) },
        { you: 'And the tests?', reply: 'It’s done.', facts: run('Find out why the tests are slow', tests) },
      );
      // Playwright refuses a click that fits two buttons, so just one of the two cards may offer
      // to expand.
      await button(feed, visit.t('work.expand')).click();
      // The conversation is loaded after the click; its first message shows that it has arrived.
      await feed
        .getByRole('group', { name: 'Find out why the tests are slow' })
        .locator('[data-kind="chat"]')
        .first()
        .waitFor();
      return visit.window;
    },
  },
];
