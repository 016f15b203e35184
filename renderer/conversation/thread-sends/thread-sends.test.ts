/*
 * Checks how a message that carries files, to-dos or a quote becomes calls on the app's bridge,
 * both when it goes to a thread that exists and when it begins a new one from an agent's thread.
 * The fake bridge records its calls and answers from the handlers given to it, and
 * `recipientAttempt` supplies the ids that a send and its repeat share. The tests then compare the
 * recorded calls, the result or the refusal. The last two cover the offers instead: which threads
 * and agents can be picked at all.
 */
import { describe, expect, it } from 'vitest';
import type { CarriedItem } from '../../composer/draft/carried-item.ts';
import { choice, toNew, toThread } from '../../composer/recipients/recipients.fixture.ts';
import { type ReplyTarget, replyTargetOf } from '../../composer/replies/reply-target.ts';
import { recipientAttempt } from '../../composer/sending/send-attempts.ts';
import { fakeBridge } from '../../kit/page.fixture.ts';
import { contextLayerOf } from '../../kit/status/context-layer.ts';
import { agentThreadDeliveries } from './agent-thread-deliveries.ts';
import { choicesIn, threadsAround, withOwnRow } from './agent-thread-offers.ts';
import { sendToThread } from './send-to-thread.ts';

/**
 * The one item here that holds its own bytes, so sending it takes a `files.attach` call first. The
 * items below refer to something that exists elsewhere, by id or by path.
 */
const PICTURE: CarriedItem = {
  id: 'p',
  kind: 'pasted',
  name: 'a.png',
  mime: 'image/png',
  bytes: 1,
  data: new Uint8Array(1),
};
const TODO: CarriedItem = { id: 't', kind: 'todo', todoId: 'todo-1', name: 'Book' };
const SENT: CarriedItem = {
  id: 's',
  kind: 'sent',
  attachmentId: 'att',
  name: 'a.pdf',
  mime: 'application/pdf',
  bytes: 1,
};
const FOLDER: CarriedItem = { id: 'f', kind: 'mention', path: 'src', name: 'src' };
/**
 * Varies just the conversation a quote comes from, since a quote from the target thread and one
 * from another thread travel differently.
 */
const quoteFrom = (conversationId: string) =>
  replyTargetOf({ messageId: 'm', author: 'noriva', text: 'Hi', conversationId });

/**
 * The answers steer the tests below: an upload gives the file id 'file-1' and the chat 'reserved',
 * and starting an agent's thread answers that a folder is needed while none is listed.
 */
function sending(quote?: ReplyTarget) {
  const bridge = fakeBridge({
    'files.attach': () => ({ ids: ['file-1'], sessionId: 'reserved' }),
    'chat.send': () => ({ sessionId: 'chat', taskId: 'task' }),
    'agents.send': () => undefined,
    'agents.startThread': () => ({ needsFolder: { provider: 'codex', folders: [] } }),
  });
  // Fresh maps for each call keep one test's attempt from being taken up by the next.
  const ids = recipientAttempt({ messages: new Map(), recipients: new Map(), quote }, 'r', 'words');
  return { ...bridge, ids };
}

describe('a message into another thread', () => {
  it('uploads once for the product AI, and names what it carries', async () => {
    const { api, ids, callsOf } = sending();
    // Both calls use the same `ids`, as a repeated attempt does. That is what lets the second find
    // the first one's upload.
    const send = () =>
      sendToThread(api, toThread('chat', 'noriva'), ids, 'Look', [PICTURE, TODO], {
        from: 'here',
        carry: true,
      });
    await send();
    await send();
    expect(callsOf('files.attach')).toHaveLength(1);
    const [first, again] = callsOf('chat.send');
    // The repeat must match in full, its task id included, or the two sends could not be told to
    // be one message.
    expect(again).toEqual(first);
    // The picture is given before the to-do, yet the to-do's token comes first in the text. In the
    // composition the order is the chat, the words, the to-do, then the file under its uploaded
    // id.
    expect(first).toMatchObject([
      'chat',
      '@[todo:todo-1] @[file:file-1] Look',
      {
        taskId: ids.requestId,
        source: { sessionId: 'here', messageId: ids.messageId },
        composition: {
          parts: [{ sessionId: 'chat' }, { text: 'Look' }, { id: 'todo-1' }, { type: 'file', id: 'file-1' }],
        },
      },
    ]);
  });

  // A quote from the target thread becomes a `replyTo` with the message's id, and the words stay
  // bare. From elsewhere there is no `replyTo`: for the product AI the quote goes into the text as
  // "> " lines, a blank line and then "Yes", while in the agent's row the text stays "Yes". The
  // `s` flag lets the pattern run across line breaks.
  it.each([
    ['tovra', 'there', /^Yes$/, { messageId: 'm' }],
    ['noriva', 'elsewhere', /^>.*Hi\n\nYes$/s, undefined],
    ['claude', 'there', /^Yes$/, { messageId: 'm' }],
    ['claude', 'elsewhere', /^Yes$/, undefined],
  ] as const)('replies to %s with a quote from %s', async (provider, quoted, text, replyTo) => {
    const { api, ids, calls } = sending(quoteFrom(quoted));
    await sendToThread(api, toThread('there', provider), ids, 'Yes', []);
    // An entry of `calls` has the method's name in front of its arguments, so the message is third
    // here but second in what `callsOf` gives.
    const [, , message, options] = calls[0] ?? [];
    expect(message).toMatch(text);
    // `Object` turns missing options into an empty object, so reading `replyTo` gives undefined
    // instead of throwing.
    expect(Object(options).replyTo).toEqual(replyTo);
  });

  it.each([
    ['noriva', FOLDER, "Noriva can't open a file in the agent's folder"],
    ['noriva', SENT, 'can only go back to its own thread'],
    ['codex', SENT, 'can only go back to its own thread'],
    ['tovra', SENT, 'Tovra takes words only'],
  ] as const)('is refused for %s before anything leaves', async (provider, item, refusal) => {
    const { api, ids, calls } = sending();
    // The picture comes before the refused item on purpose: if items were uploaded as they were
    // checked, `files.attach` would already stand in `calls`.
    await expect(sendToThread(api, toThread('there', provider), ids, 'Yes', [PICTURE, item])).rejects.toThrow(
      refusal,
    );
    expect(calls).toEqual([]);
  });
});

describe('a message that could not go', () => {
  // When a send fails, the target is asked whether it holds the message. Held and due to go again,
  // it counts as kept; held without that, the first error comes through.
  it.each([
    ['claude', true, { kept: true }],
    ['claude', undefined, 'Not sent'],
    ['noriva', true, { kept: true }],
    ['noriva', undefined, 'Not sent'],
  ] as const)('to %s, where that it goes again is %s, gives %o', async (provider, goesAgain, outcome) => {
    const fail = () => Promise.reject(new Error('Not sent'));
    // Made before the ids exist, so its `taskId` is filled in further down. The handlers return
    // this same object and run after that, so they see the final id.
    const held = { kind: 'user', taskId: '', goesAgain };
    const { api } = fakeBridge({
      'chat.send': fail,
      'agents.send': fail,
      'agents.getConversation': () => ({ provider, messages: [held] }),
      'library.getSession': () => ({ pending: [held] }),
    });
    const ids = recipientAttempt({ messages: new Map(), recipients: new Map() }, 'r', 'words');
    // The product AI's pending messages are matched by the request's id, an agent's by the
    // message's id. With the wrong one the held message would not be found, and the rows with true
    // would fail.
    held.taskId = provider === 'noriva' ? ids.requestId : ids.messageId;
    const sending = sendToThread(api, toThread('there', provider), ids, 'Yes', [], { from: 'here' });
    // A rejection becomes its message, so one comparison serves the kept outcome and the error
    // alike.
    expect(await sending.catch(({ message }) => message)).toEqual(outcome);
  });
});

describe("from an agent's thread", () => {
  const origin = { parent: 'here', workspaceId: 'w', layer: contextLayerOf({}), carry: true };

  it('a new topic has begun where it waits for the line', async () => {
    const ids = recipientAttempt({ messages: new Map(), recipients: new Map() }, 'r', 'words');
    // The send fails, but the chat with the attempt's fixed id holds the request. Any other id
    // gets an empty list, so the test passes only if that very chat is looked up.
    const { api } = fakeBridge({
      'chat.send': () => Promise.reject(new Error('Not sent')),
      'library.getSession': (id) => ({
        pending: id === ids.thread() ? [{ taskId: ids.requestId, goesAgain: true }] : [],
      }),
    });
    const { onStart } = agentThreadDeliveries({ ...origin, api });
    expect(await onStart(toNew('noriva'), 'Why?', ids, [])).toEqual({ sessionId: ids.thread() });
  });

  const own = { sessionId: 'here', provider: 'claude', title: 'Here', deviceId: 'lap' } as const;

  // With a picture, the upload answers with the chat 'reserved': the message goes there and no
  // `chatId` is passed. With no items there is no chat to send to, so the first argument is
  // undefined and `chatId` carries the attempt's own thread id.
  it.each([
    [[PICTURE], 'reserved'],
    [[], undefined],
  ])('a new topic is the chat that its files went into, else one with a fixed id', async (items, chat) => {
    const { api, ids, callsOf } = sending();
    await agentThreadDeliveries({ ...origin, api }).onStart(toNew('noriva'), 'Why?', ids, items);
    const [to, , options] = callsOf('chat.send')[0] ?? [];
    expect([to, Object(options).chatId, Object(options).parent]).toEqual([
      chat,
      chat ? undefined : ids.thread(),
      'here',
    ]);
  });

  it('a new agent gets the folder and the to-do, and says so where no folder is shared', async () => {
    const { api, ids, callsOf } = sending();
    const start = agentThreadDeliveries({ ...origin, api }).onStart(toNew('codex'), 'Go', ids, [TODO]);
    await expect(start).rejects.toThrow("hasn't shared a folder yet");
    // The rejection comes from the bridge's answer and not from a check beforehand, so the call
    // must be on record with its folder, words and to-do.
    expect(callsOf('agents.startThread')).toMatchObject([
      [{ parent: 'here', workspaceId: 'w', words: 'Go', todos: [{ id: 'todo-1' }] }],
    ]);
  });

  // The list of conversations is empty both times, so the row can come from `withOwnRow` alone; a
  // pending thread yields none.
  it('offers the thread itself before it is listed, but not while it is pending', () => {
    expect(threadsAround(own, withOwnRow([], own), [])).toMatchObject([{ current: true, related: true }]);
    expect(threadsAround(own, withOwnRow([], { ...own, pending: true }), [])).toEqual([]);
  });

  it('starts no agent for a thread of another computer', () => {
    // The thread's `deviceId` is 'lap' while this computer is 'desk', and the reason shown takes
    // its name from this list. One agent goes in and two choices come out: the first is
    // unavailable, the second stays open.
    const devices = [{ deviceId: 'lap', name: 'Lap', online: true }];
    const choices = choicesIn(own, [choice('codex')], {
      state: 'ready',
      thisMacId: 'desk',
      providers: null,
      devices,
    });
    expect(choices.map(({ unavailable }) => unavailable)).toEqual([
      'This thread runs on Lap: start it from there',
      undefined,
    ]);
  });
});
