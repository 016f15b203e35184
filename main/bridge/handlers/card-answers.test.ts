/*
 * Exercises how the joined bridge answers approval cards, questions and app connections, with the
 * services behind it replaced by canned answers. Each test builds a fresh chat through chatWith,
 * calls the bridge as a window would, and then looks at what was returned and which operations
 * were recorded. The main concerns are that one decision is sent once, that invalid ones send
 * nothing, and that a message still held is retried instead of sent anew.
 */
import { describe, expect, test } from 'vitest';
import type { HeldApproval } from '../../chat/chat-send.ts';
import { joinBridge } from '../joined-bridge.fixture.ts';

const CHAT = '0b8f5c1e-7d2a-4c3b-9e6f-1a2b3c4d5e6f';
const EVENT = 'f0e1d2c3-0000-4000-8000-000000000001';
const TASK = 'f0e1d2c3-0000-4000-8000-000000000002';
const MESSAGE = 'Authorization completed. Continue the previous request.';

/**
 * Overrides replace whole top-level fields. A test that changes part of ask must therefore spread
 * the old ask itself, or the prompt, options and proposal are lost.
 */
const card = (more: Partial<HeldApproval> = {}): HeldApproval => ({
  type: 'ask',
  eventId: EVENT,
  functionCallId: 'call',
  status: 'pending',
  ask: {
    prompt: 'Send it?',
    options: ['Approve', 'Later'],
    proposal: {
      version: 1,
      actions: [
        {
          slug: 'GMAIL_SEND',
          toolkit: 'gmail',
          verb: 'send',
          template: 'message',
          slots: { body: { kind: 'text', text: 'Hi', editRef: 'body' } },
          attributes: [],
          details: [],
          warnings: [],
        },
      ],
    },
  },
  ...more,
});

interface World {
  approval?: HeldApproval;
  connection?: string;
  answers?: { [operation: string]: (...args: never[]) => unknown };
}

/**
 * An approval of undefined would bring back the default card, so a card that is gone has to be
 * played through answers, which are spread last and win over the defaults.
 */
function chatWith({ approval = card(), connection = 'connected', answers }: World = {}) {
  const listeners = new Set<(state: { status: string }) => void>();
  const joined = joinBridge({
    answers: {
      'auth.getState': () => ({ status: 'signed_in' }),
      'auth.onChange': (listener: (state: { status: string }) => void) => {
        // Keeps real subscriptions, so that a test can both announce a change and see whether the
        // listener was taken away again.
        listeners.add(listener);
        return () => listeners.delete(listener);
      },
      'library.getApproval': async () => approval,
      'library.getAuthorization': async () => ({ status: 'pending' }),
      'connectors.status': async () => ({ state: connection }),
      'chat.send': async () => ({ sessionId: CHAT, taskId: TASK }),
      ...answers,
    },
  });
  // Listeners are told synchronously, so two calls in a row reach them before any awaiting code
  // can continue.
  const signIn = (status: string) => {
    for (const listener of listeners) listener({ status });
  };
  // A recorded call is the operation's name followed by its arguments. Index 3 is thus the third
  // argument of chat.send, after the chat and the message, and holds the accepted flag and the
  // control.
  const sent = () => joined.calls.filter(([operation]) => operation === 'chat.send').map((call) => call[3]);
  return { ...joined, signIn, sent, listeners };
}

/**
 * A valid decision on the default card; tests spread it and change one part at a time.
 */
const approve = { eventId: EVENT, functionCallId: 'call', selectedOption: 'Approve' };
const resume = {
  kind: 'authorization_resume',
  authorizationType: 'oauth',
  status: 'connected',
  eventId: EVENT,
  app: 'gmail',
  connectionId: 'c1',
} as const;

describe('an approval', () => {
  test('lets its turn go on with the decision and the texts that the user changed', async () => {
    const { bridge, calls, sent } = chatWith();
    const answer = { ...approve, editedArgs: { body: 'Hello' } };
    await expect(bridge.chat.answerApproval(CHAT, answer)).resolves.toEqual({ taskId: TASK, kept: false });
    // The whole answer, edited texts included, travels inside the control beside the two fields
    // that mark it as a resumed approval.
    const control = { kind: 'authorization_resume', authorizationType: 'ask', ...answer };
    expect(sent()).toEqual([{ accepted: true, control }]);
    // Cut to the name and the first two arguments, since the third was compared just above.
    expect(calls.at(-1)?.slice(0, 3)).toEqual(['chat.send', CHAT, MESSAGE]);
  });

  // Each row holds a name, the world, a change to the valid decision and the expected refusal.
  // Setting selectedOption to undefined takes the choice away, which is how a row gets no answer
  // or words alone. The body text of 8001 characters is there to go past the length limit.
  test.each<[string, World, object, string]>([
    ['without an answer', {}, { selectedOption: undefined }, 'Choose an option or answer.'],
    ['with two answers', {}, { answer: 'Yes' }, 'Choose an option or answer.'],
    ['with an option that isn’t offered', {}, { selectedOption: 'Always' }, 'Invalid option.'],
    [
      'with words where a choice is asked',
      {},
      { selectedOption: undefined, answer: 'Yes' },
      'This approval requires a choice.',
    ],
    ['with a text that can’t be changed', {}, { editedArgs: { to: 'me' } }, 'Invalid edits.'],
    ['with a text that is too long', {}, { editedArgs: { body: 'x'.repeat(8001) } }, 'Invalid edits.'],
    [
      'with a change of what is declined',
      {},
      { selectedOption: 'Decline', editedArgs: { body: 'x' } },
      'Invalid edits.',
    ],
    [
      'of what can’t be shown',
      { approval: card({ previewUnavailable: true }) },
      {},
      'Approval preview unavailable.',
    ],
    [
      'of a card that is gone',
      { answers: { 'library.getApproval': () => undefined } },
      {},
      'Approval no longer available.',
    ],
  ])('%s is refused and sends nothing', async (_case, world, change, refusal) => {
    const { bridge, sent } = chatWith(world);
    // An Error object makes toThrow compare the full message; a plain string would also match as a
    // part of a longer one.
    await expect(bridge.chat.answerApproval(CHAT, { ...approve, ...change })).rejects.toThrow(
      new Error(refusal),
    );
    expect(sent()).toEqual([]);
  });

  test('that another device has answered is left alone', async () => {
    const { bridge, sent } = chatWith({ approval: card({ status: 'answered' }) });
    // These edits would be refused on a pending card. That the call still resolves shows that the
    // card's status is looked at before the edits.
    const late = { ...approve, editedArgs: { body: 'x'.repeat(8001) } };
    await expect(bridge.chat.answerApproval(CHAT, late)).resolves.toEqual({ alreadyAnswered: true });
    expect(sent()).toEqual([]);
  });

  test('is sent once, however often it is tapped, and not against another one', async () => {
    const { bridge, sent } = chatWith();
    // Not awaited, so both taps are still under way when the different decision comes in on the
    // next line.
    const taps = [bridge.chat.answerApproval(CHAT, approve), bridge.chat.answerApproval(CHAT, approve)];
    const other = bridge.chat.answerApproval(CHAT, { ...approve, selectedOption: 'Decline' });
    await expect(other).rejects.toThrow('A different decision is already sending.');
    await Promise.all(taps);
    expect(sent()).toHaveLength(1);
    // Once the first decision has gone through, the block on others is lifted. The canned card
    // still says pending, so a second send is expected.
    await bridge.chat.answerApproval(CHAT, { ...approve, selectedOption: 'Decline' });
    expect(sent()).toHaveLength(2);
  });

  test('that this computer still holds goes again, if it is the same', async () => {
    // A failed message that was kept, along with the decision it carried; the bridge compares a
    // new answer with that decision.
    const held = { taskId: TASK, failed: true, decision: { selectedOption: 'Approve' } };
    const { bridge, sent, calls } = chatWith({
      approval: card({ resume: held }),
      answers: { 'chat.retry': () => true },
    });
    // The same decision retries the held task, which is reported as kept: true, whereas a fresh
    // send gives kept: false.
    await expect(bridge.chat.answerApproval(CHAT, approve)).resolves.toEqual({ taskId: TASK, kept: true });
    expect(calls).toContainEqual(['chat.retry', TASK]);
    await expect(bridge.chat.answerApproval(CHAT, { ...approve, selectedOption: 'Later' })).rejects.toThrow(
      'A different decision is already pending.',
    );
    expect(sent()).toEqual([]);
  });

  test('in words that were refused goes again as the same message, and lets another one take its place', async () => {
    const held = { taskId: TASK, failed: true, refused: true, decision: { answer: 'Neither' } } as const;
    // Taken out so that freeText can be added while the remaining fields of ask stay as they were.
    const { ask } = card();
    const { bridge, sent, calls } = chatWith({
      approval: card({ ask: { ...ask, freeText: true }, resume: held }),
      answers: { 'chat.retry': () => true },
    });
    // The option has to go, because an approval with both a choice and words is refused.
    const { selectedOption: _, ...answered } = { ...approve, answer: 'Neither' };
    await bridge.chat.answerApproval(CHAT, answered);
    // Exactly one retry and no send: the same words go out as the message already held.
    expect([calls.filter(([name]) => name === 'chat.retry'), sent()]).toEqual([[['chat.retry', TASK]], []]);
    // For a refused message a different decision is let through, unlike in the test before, where
    // the held one was failed but not refused.
    await bridge.chat.answerApproval(CHAT, approve);
    expect(sent()).toHaveLength(1);
    // Removal is the last call, so the old message is dropped after its replacement was sent, not
    // before.
    expect(calls.at(-1)).toEqual(['chat.remove', CHAT, TASK]);
  });

  test('isn’t given by who signed out meanwhile, also when somebody signed in again', async () => {
    const { bridge, signIn, sent, listeners } = chatWith();
    // Left pending on purpose, so that the sign-out falls in the middle of the answer.
    const answer = bridge.chat.answerApproval(CHAT, approve);
    signIn('signed_out');
    // Being signed in again must not revive the answer: a look at the current status alone would
    // miss the sign-out in between.
    signIn('signed_in');
    await expect(answer).rejects.toThrow(new Error('Signed out.'));
    expect(sent()).toEqual([]);
    // The subscription has to end when the answer is refused too, or every failed attempt would
    // leave a listener behind.
    expect(listeners.size).toBe(0);
  });
});

test('the answer to a question is sent once, however often it is given before it has arrived', async () => {
  const { bridge, sent } = chatWith();
  const question = { eventId: EVENT, functionCallId: 'call' };
  // Both answers start before either is awaited. The different one below must be refused while
  // they are under way.
  const answers = ['Six', 'Six'].map((answer) => bridge.chat.answerAsk(CHAT, { ...question, answer }));
  await expect(bridge.chat.answerAsk(CHAT, { ...question, answer: 'Seven' })).rejects.toThrow();
  // The two calls share one outcome, and so both report the same task although one message was
  // sent.
  await expect(Promise.all(answers)).resolves.toEqual(Array(2).fill({ taskId: TASK, kept: false }));
  expect(sent()).toMatchObject([{ control: { answer: 'Six' } }]);
});

describe('a connected app', () => {
  test('lets its turn go on once the connection is confirmed', async () => {
    const { bridge, sent } = chatWith();
    const taps = [
      bridge.chat.resumeAuthorization(CHAT, resume),
      bridge.chat.resumeAuthorization(CHAT, resume),
    ];
    await expect(Promise.all(taps)).resolves.toEqual(Array(2).fill({ taskId: TASK, kept: false }));
    // The control is the window's request unchanged, sent once for two taps.
    expect(sent()).toEqual([{ accepted: true, control: resume }]);
  });

  test('without a connection sends nothing', async () => {
    // The status service reports another state than the request claims, and its word decides: the
    // 'connected' inside resume is not enough.
    const { bridge, sent } = chatWith({ connection: 'connecting' });
    await expect(bridge.chat.resumeAuthorization(CHAT, resume)).rejects.toThrow(
      'Connection was not confirmed.',
    );
    expect(sent()).toEqual([]);
  });
});
