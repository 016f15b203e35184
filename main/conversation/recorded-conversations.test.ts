/*
 * Runs recorded events of three kinds of conversation through the same readers and builders that
 * the modules export, and compares the outcome as short lines of text. The coding agent's events
 * are first built into messages, the product AI's are read event by event, and the third recording
 * goes through tovraMessages. The helpers between the tests only flatten results into lines, with
 * steps and cards indented by two blanks, so that order and wording are checked together.
 */
import { expect, test } from 'vitest';
import { createTranslator } from '../../catalogs/translator.ts';
import { filledText, recordOf } from '../base/values/stored-values.ts';
import { approvalsOf, askOf } from './cards/ask-cards.ts';
import { authorizationsOf } from './cards/authorization-card.ts';
import { askAnswersOf } from './cards/typed-answers.ts';
import { eventText, isUserAuthor, partsOf, readEvents, type SessionEvent } from './events/session-event.ts';
import codingAgent from './fixtures/coding-agent.json';
import companionAgent from './fixtures/companion-agent.json';
import productAi from './fixtures/product-ai.json';
import type { ComposedSegment } from './message/composition.ts';
import type { ConversationMessage } from './message-list/conversation-message.ts';
import { buildMessages } from './message-list/message-list.ts';
import { itemSteps } from './steps/reply-step.ts';
import { describeStep } from './steps/tool-step.ts';
import { tovraErrorText, tovraMessages } from './threads/tovra.ts';

/**
 * Step titles and failure texts come from this catalog, so the expected lines depend on its
 * English wording.
 */
const t = createTranslator('en-US');

test('a conversation with a coding agent reads as its messages, turns and steps', () => {
  const messages = buildMessages(readEvents(codingAgent), [], 'codex');
  expect(messages.flatMap(drawn)).toEqual([
    'you: Mend the failing [dates.test.ts] test.',
    'completed: The test compared **local** times. It passes now.',
    '  Read src/dates.ts',
    '  Edited src/dates.ts',
    '  Always allowed, on your iPhone',
    'you: Use UTC everywhere.',
    'failed:  (not_read)',
    'noriva: Codex is done. Shall I open a pull request?',
    'woken by pull request 7, checks',
    'running: Two checks failed; looking. (Run npm publish)',
    '  Ran npm test',
  ]);
  // The drawn lines don't show sentBack, so it is checked apart. Index 1 is the first agent turn,
  // after the user's opening message.
  expect(messages[1]).toMatchObject({ sentBack: ['0198c5a0-0000-7000-8000-000000000041'] });
});

/**
 * A user message becomes one line, a turn its head line and one more for each step. A follow note
 * wins over any text, and composed segments win over the plain text, which is why an item shows up
 * as its title in brackets.
 */
function drawn(message: ConversationMessage): string[] {
  if (message.kind === 'user') {
    const { text, actor = 'you', composed, follow } = message;
    const news = follow?.note;
    if (news) return [`woken by pull request ${news.pr}, ${news.kind}`];
    return [`${actor}: ${composed ? composed.segments.map(segmentText).join('') : text}`];
  }
  const { status, text, items, error, request } = message.turn;
  const steps = itemSteps(items).map(
    ({ title, detail }) => `  ${[title, detail].filter(Boolean).join(', ')}`,
  );
  // An error code takes precedence over an open request. A failed turn without text reads "failed:
  // (not_read)", with two blanks, because the empty text still stands between them.
  const end = error?.code ?? request?.title;
  return [`${status}: ${text}${end ? ` (${end})` : ''}`, ...steps];
}

function segmentText(segment: ComposedSegment): string {
  if (segment.kind === 'text') return segment.text;
  return segment.kind === 'item' ? `[${segment.item.title}]` : `@${segment.mention.name}`;
}

test('a chat with the product AI reads as its lines, steps and cards', () => {
  const events = readEvents(productAi);
  const answers = askAnswersOf(events);
  // An answer is placed by its "before" index, ahead of the event at that position. The index
  // counts partial events too, so these are skipped inside the loop; filtering them out beforehand
  // would shift the answers to the wrong places.
  const lines = events.flatMap((event, at) => [
    ...answers.filter(({ before }) => before === at).map(({ text }) => `you: ${text}`),
    ...(event.partial ? [] : [...spoken(event), ...steps(event), ...cards(event)]),
  ]);
  expect(lines).toEqual([
    'you: Invite Ana to the launch review.',
    'noriva: Which day suits you?',
    '  Asking you, Which day suits you?',
    '  question answered: Which day suits you?',
    'you: Tuesday',
    'noriva: Ready to send. Connect your calendar to add it there.',
    '  Sending an email in Gmail, ana@example.com · Launch review',
    '  pending: Send this email? Approve / Decline, Send email',
    '  pending: Google Calendar at https://connect.example.com/2',
  ]);
});

function spoken({ author, content }: SessionEvent): string[] {
  const words = eventText(content);
  return words ? [`${isUserAuthor(author) ? 'you' : 'noriva'}: ${words}`] : [];
}

/**
 * Each part is tried as a function call, and parts that describeStep has no line for add nothing.
 * All calls are described as running, hence "Asking you" and "Sending an email" although the
 * recording is over.
 */
function steps({ content }: SessionEvent): string[] {
  return partsOf(content).flatMap(({ functionCall }) => {
    const { name, args } = recordOf(functionCall);
    const line = describeStep({ name: filledText(name), args: recordOf(args), running: true }, t);
    return line ? [`  ${[line.title, line.detail].filter(Boolean).join(', ')}`] : [];
  });
}

/**
 * The order is fixed as question, approvals, authorizations, whatever their order within the
 * event.
 */
function cards(event: SessionEvent): string[] {
  const question = askOf(event);
  return [
    ...(question ? [`  question ${question.status}: ${question.prompt}`] : []),
    ...approvalsOf(event).map(({ status, ask: { prompt, options, proposal } }) => {
      // Only the first action is named. An approval without one would print "undefined" here and
      // so fail the comparison instead of going unnoticed.
      return `  ${status}: ${prompt} ${options.join(' / ')}, ${proposal?.actions[0]?.title?.['en-US']}`;
    }),
    ...authorizationsOf(event).map(
      ({ status, displayName, authUrl }) => `  ${status}: ${displayName} at ${authUrl}`,
    ),
  ];
}

test('a conversation with Tovra reads as its messages and failures', () => {
  // A failure carries a code in place of plain text and needs the translator to become a sentence.
  // Two replies in a row stay two messages.
  const lines = tovraMessages(readEvents(companionAgent)).map((message) =>
    message.kind === 'failed'
      ? `failed: ${tovraErrorText(t, message.code, message.message)}`
      : `${message.kind}: ${message.text}`,
  );
  expect(lines).toEqual([
    'user: What is on today?',
    'tovra: Two meetings.',
    'tovra: And a dentist at four.',
    'user: Move the dentist.',
    'failed: The connection to Tovra dropped. Its reply is in the Tovra app.',
  ]);
});
