/*
 * Feeds small stored events to the readers of cards, actions and typed answers, and checks what
 * they make of them. The helpers requesting and asking wrap a request the way an event stores it,
 * so each test spells out only the fields it is about. Several cases are damaged or unknown data,
 * which must lead to no card or to a reduced one instead of an error. Where toStrictEqual is used,
 * an optional field has to be absent, not merely undefined.
 */
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { event } from '../events/log.fixture.ts';
import { approvalsOf, askOf } from './ask-cards.ts';
import { authorizationsOf } from './authorization-card.ts';
import { readableAction } from './readable-action.ts';
import { askAnswersOf, isAskAnswerId } from './typed-answers.ts';

const requesting = (...requestedAuthorizations: StoredRecord[]) =>
  event({ customMetadata: { requestedAuthorizations } });
/**
 * The extra fields are spread last, so they can replace the pending status as well as add a
 * decision.
 */
const asking = (ask: StoredRecord, fields: StoredRecord = {}) => {
  return { type: 'ask', functionCallId: 'f', status: 'pending', ask, ...fields };
};

describe('a request to answer', () => {
  const question = { prompt: ' Which day? ', options: [] };
  const choice = { prompt: 'Send?', options: ['Approve', 'Decline'] };

  test('is a question without options, and an approval with them', () => {
    // The blank prompt is passed over, and the choice has options, so the question is found third.
    // Only the choice becomes an approval, since the other two offer no options.
    const both = requesting(asking({ prompt: '  ' }), asking(choice), asking(question));
    expect(askOf(both)).toStrictEqual({
      eventId: 'event',
      functionCallId: 'f',
      status: 'pending',
      prompt: 'Which day?',
    });
    expect(approvalsOf(both)).toStrictEqual([
      { type: 'ask', eventId: 'event', functionCallId: 'f', status: 'pending', ask: choice },
    ]);
  });

  test('is no card with an empty option or an unknown status', () => {
    // The first has options, so it is no question, and an empty one among them rules out the
    // approval. The second is dropped for its status before either reader looks at its content.
    const none = requesting(
      asking({ ...choice, options: ['Approve', ''] }),
      asking(choice, { status: 'expired' }),
    );
    // One list checks both readers: the undefined is askOf's, and the approvals add nothing.
    expect([askOf(none), ...approvalsOf(none)]).toEqual([undefined]);
  });

  test('says when it cannot show what it asks for', () => {
    // A proposal of version 2 can't be read here. Alone it leaves the card with nothing to show;
    // with content the text explains the call; and without a proposal nothing is hidden.
    const cards = approvalsOf(
      requesting(
        asking({ ...choice, proposal: { version: 2 } }),
        asking({ ...choice, proposal: { version: 2 }, content: 'Sends the mail.' }),
        asking(choice),
      ),
    );
    expect(cards.map(({ previewUnavailable }) => previewUnavailable)).toEqual([true, undefined, undefined]);
  });

  test('keeps a decision, with edits only when all of them are texts', () => {
    const decided = (editedArgs: StoredRecord) =>
      approvalsOf(requesting(asking(choice, { decision: { selectedOption: 'Approve', editedArgs } })))[0]
        ?.decision;
    // One number among the edits discards them all, the readable body included, but the decision
    // itself stays.
    expect(decided({ body: 'Hi', n: 2 })).toStrictEqual({ selectedOption: 'Approve' });
    expect(decided({ body: 'Hi' })).toStrictEqual({ selectedOption: 'Approve', editedArgs: { body: 'Hi' } });
  });
});

describe('an action', () => {
  // Readable as it stands. Each row below replaces whole fields of it, so a false comes from that
  // row's change.
  const action = {
    slug: 'A_B',
    toolkit: 'a',
    verb: 'delete',
    template: 'delete',
    slots: {},
    attributes: [],
    details: [],
    warnings: [],
  };
  const text = { kind: 'text', text: 'a' };

  // A slot of an unknown kind is accepted, but a known kind with wrong content is not. The name
  // toString is one that every plain object inherits, so it must not pass for a template.
  test.each<[boolean, StoredRecord]>([
    [true, { slots: { target: text } }],
    [false, { slots: { target: text, body: text } }],
    [true, { template: 'generic' }],
    [false, { template: 'toString' }],
    [true, { slots: { target: { kind: 'map', anything: 1 } } }],
    [false, { slots: { target: { kind: 'list', items: ['a', 1] } } }],
    [true, { slots: { target: { kind: 'people', people: [{ address: 'a' }] } } }],
    [false, { attributes: [{ param: 'a', value: text }] }],
    [true, { attributes: [{ param: 'a', label: { 'en-US': 'A' }, value: text }] }],
    [false, { title: { 'ja-JP': 'A' } }],
  ])('is readable: %s, with %j', (reads, fields) => {
    expect(readableAction({ ...action, ...fields }) !== undefined).toBe(reads);
  });

  test('keeps what a later version added', () => {
    const later = { ...action, slots: { target: { kind: 'map', at: 1 } }, tone: 'calm' };
    expect(readableAction(later)).toEqual(later);
  });
});

// A Map keeps a key's first position when its value is replaced, so gmail stays ahead of slack but
// shows its later status.
test('an app asks to be connected once, where it asked first and as it asked last', () => {
  const connect = (app: string, status: string) => ({
    type: 'oauth',
    app,
    authUrl: '',
    displayName: app,
    status,
  });
  const cards = authorizationsOf(
    requesting(connect('gmail', 'pending'), connect('slack', 'pending'), connect('gmail', 'connected')),
  );
  expect(cards.map(({ app, status }) => [app, status])).toEqual([
    ['gmail', 'connected'],
    ['slack', 'pending'],
  ]);
});

describe('a typed answer', () => {
  // Ties the question, asked under id f, to the tool call it held up. The spaces around the name
  // and the inner id must not prevent the match with the response's id.
  const confirm = {
    name: ' adk_request_confirmation ',
    id: 'f',
    args: { originalFunctionCall: { id: ' call ' } },
  };
  const answered = (decision: StoredRecord) => {
    const requestedAuthorizations = [asking({ prompt: 'When?' }, { status: 'answered', decision })];
    return event({
      content: { parts: [{ functionCall: confirm }] },
      customMetadata: { requestedAuthorizations },
    });
  };
  const response = (body: StoredRecord) =>
    event({ id: '', content: { parts: [{ functionResponse: { id: 'call', response: body } }] } });
  // Neither of these counts as the reply going on: an empty response, and one that still asks for
  // approval.
  const waits = [response({}), response({ status: 'approval_required' })];

  test('stands before the event that took the reply further', () => {
    const lines = askAnswersOf([
      answered({ answer: ' Tuesday ' }),
      ...waits,
      response({ ok: true }),
      response({ ok: 1 }),
    ]);
    // The index 3 is that of the first response with a result, after the answer at 0 and the two
    // waits at 1 and 2. The later response doesn't move it.
    expect(lines).toStrictEqual([{ id: 'event:f:answer', text: 'Tuesday', before: 3 }]);
    expect(lines.every(({ id }) => isAskAnswerId(id))).toBe(true);
  });

  test('is no line when an option was chosen, or when nothing went on after it', () => {
    const chosen = answered({ answer: 'Tuesday', selectedOption: 'Tuesday' });
    expect(askAnswersOf([chosen, response({ ok: true })])).toEqual([]);
    // The result comes before the answer here, and only waits follow, so there is no place for the
    // line.
    expect(askAnswersOf([response({ ok: true }), answered({ answer: 'Tuesday' }), ...waits])).toEqual([]);
  });
});
