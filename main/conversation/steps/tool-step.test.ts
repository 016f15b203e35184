/*
 * Checks the line that a person reads for a tool call, by running describeStep with a real
 * translator and comparing the whole text. The cases go from connector actions, whose names are
 * taken apart into app, verb and object, to the product AI's own tools, calls that show no row,
 * and the choice of the argument that says most. Because the catalog's wording is part of what is
 * expected, a changed phrase there fails these tests too.
 */
import { describe, expect, test } from 'vitest';
import { createTranslator } from '../../../catalogs/translator.ts';
import { describeStep, type NorivaToolCall } from './tool-step.ts';

const en = createTranslator('en-US');
/**
 * A response without an error or a telling status, which puts the line in the past tense.
 */
const done = { ok: true };

/** The line as it reads: title, detail, and the status unless the call is done. */
function line(call: NorivaToolCall, t = en): string | undefined {
  // Undefined passes through, so that a case can expect no row, which differs from an empty line.
  const step = describeStep(call, t);
  if (!step) return undefined;
  const { title, detail, status } = step;
  return [title, detail, status === 'done' ? undefined : `(${status})`].filter(Boolean).join(' | ');
}

/**
 * Has both a recipient and a subject, which the detail joins in that order.
 */
const mail = { recipient_email: 'ana@example.com', subject: 'Lunch' };
/**
 * One entry of a call that runs several actions at once, as it stands in its arguments or its
 * results.
 */
const action = (slug: string, args = {}) => ({ tool_slug: slug, arguments: args });

describe('a connector’s action', () => {
  // The verb counts only as the first or last word after the app: NOTION_PAGE_CREATE has one, but
  // in TWITTER_USER_LOOKUP_BY_USERNAME it stands in the middle, so just the app is named. GMAIL
  // alone has no words after the app and can't be read as an action. When several actions ran,
  // their titles are joined without recipients or subjects, and an empty result is passed over.
  test.each<[NorivaToolCall, string]>([
    [
      { name: 'GMAIL_SEND_EMAIL', args: mail, response: done },
      'Sent an email in Gmail | ana@example.com · Lunch',
    ],
    [{ name: 'GMAIL_SEND_EMAIL', running: true }, 'Sending an email in Gmail | (running)'],
    [
      { name: 'GMAIL_SEND_EMAIL', args: mail, approval: 'open', running: true },
      'Sending an email in Gmail | Waiting for your OK | (pending)',
    ],
    [
      { name: 'GMAIL_SEND_EMAIL', response: { status: 'declined' } },
      'You said no to: Sending an email in Gmail | (declined)',
    ],
    [{ name: 'GMAIL_SEND_EMAIL', response: { error: 'No' } }, "Couldn't send an email in Gmail | (failed)"],
    [{ name: 'SLACK_LIST_CHANNELS', response: done }, 'Checked channels in Slack'],
    [{ name: 'NOTION_PAGE_CREATE', response: done }, 'Created a page in Notion'],
    [{ name: 'TWITTER_USER_LOOKUP_BY_USERNAME', response: done }, 'Used Twitter'],
    [{ name: 'HUBSPOT_GET_METADATA', response: done }, 'Opened metadata in HubSpot'],
    [{ name: 'ACME_GET_ADDRESS', response: done }, 'Opened an address in Acme'],
    [{ name: 'GMAIL', response: done }, 'Used a tool'],
    [{ name: 'do_something', response: done }, 'Used a tool'],
    [
      {
        name: 'COMPOSIO_MULTI_EXECUTE_TOOL',
        args: { tools: [action('GMAIL_SEND_EMAIL', mail)] },
        response: done,
      },
      'Sent an email in Gmail | ana@example.com · Lunch',
    ],
    [
      {
        name: 'COMPOSIO_MULTI_EXECUTE_TOOL',
        response: { data: { results: [action('GMAIL_SEND_EMAIL', mail), action('SLACK_FIND_USER'), {}] } },
      },
      'Sent an email in Gmail · Searched users in Slack',
    ],
  ])('%j reads “%s”', (call, expected) => {
    expect(line(call)).toBe(expected);
  });

  // Only the noun before a preposition is counted: "labels to an issue" becomes "a label to an
  // issue", and "to thread" has no noun in front, so it gets no article. After a listing verb, an
  // object that ends in "s" stays whole; otherwise "out of office events" would be split at "of"
  // and read "outs of office events". SLACK_GET_UPDATE shows that the first word wins as the verb,
  // and "a user" beside "an update" that the article follows the sound.
  test.each([
    ['GMAIL_REPLY_TO_THREAD', 'Sent to thread in Gmail'],
    ['GITHUB_ADD_LABELS_TO_AN_ISSUE', 'Added a label to an issue in GitHub'],
    ['GITHUB_CREATE_AN_ISSUE', 'Created an issue in GitHub'],
    ['OUTLOOK_LIST_OUT_OF_OFFICE_EVENTS', 'Checked out of office events in Outlook'],
    ['GITHUB_LIST_REPOSITORY', 'Checked repositories in GitHub'],
    ['GITHUB_DELETE_BRANCHES', 'Deleted a branch in GitHub'],
    ['OUTLOOK_SEARCH_INBOX', 'Searched inboxes in Outlook'],
    ['HUBSPOT_GET_COMPANIES', 'Opened a company in HubSpot'],
    ['SLACK_GET_USER', 'Opened a user in Slack'],
    ['SLACK_GET_UPDATE', 'Opened an update in Slack'],
  ])('%s reads as English: “%s”', (name, expected) => {
    expect(line({ name, response: done })).toBe(expected);
  });

  // Just the app and the verb remain there, since the object is made from the English words of the
  // action's name.
  test('leaves its English object out of other languages', () => {
    const call = { name: 'GMAIL_SEND_EMAIL', response: done };
    expect(line(call, createTranslator('ja-JP'))).toBe('Gmailで送信しました');
    expect(line(call, createTranslator('zh-TW'))).toBe('已傳送 Gmail');
  });
});

describe('the product AI’s own tool', () => {
  // An open approval reads as pending even if the call isn't marked as running, and a question
  // without an answer as declined. The name "Plan.pdf" lies two records down, the deepest that
  // nameIn goes.
  test.each<[NorivaToolCall, string]>([
    [{ name: 'ask_user', args: { question: 'When?' }, approval: 'open' }, 'Asked you | When? | (pending)'],
    [{ name: 'ask_user', response: { status: 'no_answer' } }, 'Asked you | (declined)'],
    [{ name: 'memory_search', running: true }, 'Browsing your recent sessions and notes | (running)'],
    [
      { name: 'memory_search', args: { query: 'launch', sources: ['files'] }, response: done },
      'Searched your files | launch',
    ],
    [
      { name: 'memory_read', args: { id: 'memory:abc' }, response: { title: 'No' } },
      'Checked what Noriva remembers about you',
    ],
    [
      { name: 'memory_read', args: { id: 'file:x' }, response: { a: { b: { name: ' Plan.pdf ' } } } },
      'Opened a file | Plan.pdf',
    ],
    [{ name: 'memory_read', args: { id: 'toString:x' }, response: done }, 'Opened your memory'],
    [{ name: 'todos', args: { action: ' Capture ', title: 'Buy' }, response: done }, 'Added a to-do | Buy'],
    [{ name: 'todos', args: { title: 'Buy' }, response: done }, 'Looked at your To Do list'],
    [{ name: 'delegate_to_agent', args: { provider: 'Codex' }, response: done }, 'Handed this to Codex'],
    [{ name: 'send_message', response: done }, 'Sent a message to an agent'],
    [{ name: 'computer_files', args: { action: 'edit' }, response: done }, 'Updated a file on your computer'],
  ])('%j reads “%s”', (call, expected) => {
    expect(line(call)).toBe(expected);
  });
});

describe('a call that concerns nobody', () => {
  const connect = 'COMPOSIO_MANAGE_CONNECTIONS';

  // A search for tools or skills shows up only when it fails, and a confirmation request not even
  // then. Connecting an app shows once the response holds a link to open or names apps. The link
  // is found inside nested records and lists, but not at any depth: under a, b, c, d and e it is
  // too far down. The app's name can come from the response or from the call's own toolkits.
  test.each<[NorivaToolCall, string | undefined]>([
    [{ name: 'list_skills', response: done }, undefined],
    [{ name: 'list_skills', response: { status: 'error' } }, "Couldn't find the right tool | (failed)"],
    [{ name: 'COMPOSIO_SEARCH_TOOLS', running: true }, undefined],
    [{ name: 'adk_request_confirmation', response: { status: 'error' } }, undefined],
    [{}, undefined],
    [{ name: connect, running: true }, undefined],
    [
      { name: connect, response: { apps: [], a: { b: [{ auth_url: 'https://a' }] } } },
      'Asked you to connect an app',
    ],
    [{ name: connect, response: { a: { b: { c: { d: { e: { auth_url: 'https://a' } } } } } } }, undefined],
    [{ name: connect, response: { apps: ['google_calendar'] } }, 'Asked you to connect Google Calendar'],
    [
      { name: connect, args: { toolkits: [{ name: 'slack' }] }, response: { redirect_url: 'a' } },
      'Asked you to connect Slack',
    ],
  ])('%j shows “%s”', (call, expected) => {
    expect(line(call)).toBe(expected);
  });
});

// The first case skips a query made of operators. The second skips a web address, an unbroken run
// of 20 letters that looks like an id, and a prefixed id, then takes only the first line of the
// text. In the third, a blank first entry rules out the title, though "x" follows it. The last is
// cut to 160 characters: 31 times 5, then "word" and the ellipsis.
test.each([
  [{ query: 'from:me budget', subject: 'Budget' }, 'Budget'],
  [{ query: 'https://example.com', q: 'a'.repeat(20), search_query: 'id:12345678', text: 'Hi\nthere' }, 'Hi'],
  [{ title: [' ', 'x'], name: [['Plan']] }, 'Plan'],
  [{ text: 'word '.repeat(40) }, `${'word '.repeat(31)}word…`],
])('of the arguments %j, “%s” says most', (args, detail) => {
  // memory_save suits this, as its detail is what salient returns and nothing is added to it.
  expect(line({ name: 'memory_save', args, response: done })).toBe(`Saved to your memory | ${detail}`);
});
