/*
 * Checks what a room makes of its messages: receipts, who still owes an answer, the chips of
 * recipients and the words on a forwarded chat. Most cases build transcript rows or messages with
 * the small helpers, turn them into entries and pass these to `roomOf`, so the whole path is
 * tested without drawing anything. They share one set of threads, named for their state; "deleted"
 * is deliberately in no list. Receipts are flattened to short texts such as "idle 1" to keep the
 * tables readable.
 */
import { describe, expect, test } from 'vitest';
import type { ForwardedMessages } from '../../../main/conversation/message/handed-context.ts';
import type { ThreadInfo } from '../../../main/conversation/message/message-envelope.ts';
import type { UserMessage } from '../../../main/conversation/message-list/conversation-message.ts';
import type { TranscriptTurn } from '../../../main/library/transcript/transcript-turn.ts';
import { progressText, recipientState } from '../messages/threads/recipient-state.ts';
import { chatEntriesOf } from './chat-entries.ts';
import { entriesOf } from './entries.ts';
import { forwardCaption, lineAuthor, lookUpLine } from './forward-words.ts';
import type { Room, ThreadRows } from './room.ts';
import { threadRowsOf } from './thread-rows.ts';
import { roomOf } from './use-room.ts';

/**
 * Takes a single digit, 0 to 9, because it is put right after a zero. That digit is at index 15 of
 * the text, where `receipt` picks it out.
 */
const at = (minute: number) => `2026-03-01T09:0${minute}:00.000Z`;
const row = {
  provider: 'codex',
  title: 'Tests',
  running: false,
  needsYou: 0,
  stopUnconfirmed: false,
} as const;
/**
 * Each thread differs from the plain row in what its name says. "asking" runs but needs the user,
 * so `member` calls it running while `running` returns nothing for it.
 */
const agents = threadRowsOf(
  [
    { ...row, sessionId: 'idle' },
    { ...row, sessionId: 'busy', running: true, startedAt: at(1) },
    { ...row, sessionId: 'asking', running: true, needsYou: 1 },
    { ...row, sessionId: 'away', offline: true },
  ],
  [],
);
/**
 * Adds "topic", a listed product chat. Only `member` is replaced, so `running` still knows nothing
 * of it.
 */
const threads: ThreadRows = {
  ...agents,
  member: (key) =>
    key === 'topic' ? { provider: 'noriva', title: 'Trip', running: false } : agents.member(key),
};

const ids = (keys: string[]) => keys.map((sessionId) => ({ sessionId }));
const to = (...keys: string[]): ThreadInfo => ({ by: 'user', source: 'chat', to: ids(keys) });
/**
 * Without further keys the message has an author but an empty list of recipients.
 */
const from = (sessionId: string, ...keys: string[]): ThreadInfo => ({
  by: 'thread',
  author: { sessionId },
  to: ids(keys),
});
const said = (more: Partial<TranscriptTurn> = {}): TranscriptTurn => ({
  author: 'user_mika',
  text: 'Hi',
  messageId: 'm',
  ...more,
});
const reply = (minute: number): TranscriptTurn => ({ text: 'Hello', timestamp: at(minute) });
const handoff = (conversationId: string, readBy = {}) => ({
  eventId: 'e',
  provider: 'codex' as const,
  conversationId,
  readBy,
});

function chatRoom(rows: TranscriptTurn[]): Room {
  // Both chats keep their stamps under the product AI's key, and any other thread under its own
  // id.
  const stampOf = (id: string) => (id === 'chat' || id === 'topic' ? 'noriva' : id);
  return roomOf(
    chatEntriesOf(rows, () => 'm', 'chat', stampOf),
    'noriva',
    threads,
  );
}

function receipt({ readBy }: Room): string[] | undefined {
  const state = readBy.get('m');
  // Readers come before waiting members. A missing receipt stays undefined instead of becoming an
  // empty list, so the cases that expect none can tell the two apart.
  return (
    state && [
      ...state.readers.map((each) => `${each.key} ${each.at[15]}`),
      ...state.waiting.map(({ key, why }) => `${key} ${why}`),
    ]
  );
}

describe('the receipt', () => {
  // Each case gives the rows and the expected lines, a key with either the minute of reading or
  // the reason for waiting. Names that resolve to no member, such as "deleted", leave no line. In
  // the hand-off case "busy" got two parts and read one, so it still counts as unread. In the last
  // case 200 later messages push "m" out of the range that gets receipts.
  test.each<[string, TranscriptTurn[], string[] | undefined]>([
    ['waits for the reply', [reply(1), said()], ['noriva reply']],
    ['takes the first reply for a reading', [said(), reply(2), reply(4)], ['noriva 2']],
    ['takes the first one after an edit', [said({ editedAt: at(3) }), reply(2), reply(4)], ['noriva 4']],
    ['takes no refusal for one', [said(), { ...reply(2), refusal: { text: 'No' } }], ['noriva reply']],
    ['knows an earlier version', [said({ editedAt: at(3), readBy: { noriva: at(2) } })], ['noriva earlier']],
    [
      'says why each recipient has not read',
      [said({ thread: to('idle', 'busy', 'away', 'deleted', 'topic') }), reply(2)],
      ['idle next', 'busy running', 'away offline', 'topic reply'],
    ],
    [
      'lists recipients only, the newest first',
      [said({ thread: to('idle', 'busy'), readBy: { idle: at(1), busy: at(2), away: at(3) } })],
      ['busy 2', 'idle 1'],
    ],
    [
      'lists a chat as the product AI',
      [said({ thread: to('topic', 'chat'), readBy: { noriva: at(1) } })],
      ['noriva 1'],
    ],
    ['lists a chat by its own stamp', [said({ thread: to('topic'), readBy: { topic: at(1) } })], ['topic 1']],
    [
      'goes by the parts of a hand-off',
      [
        {
          text: '',
          handoffs: [handoff('idle', { idle: at(1) }), handoff('busy', { busy: at(1) }), handoff('busy')],
        },
      ],
      ['idle 1', 'busy running'],
    ],
    ['is none for a plain reply', [{ ...reply(1), messageId: 'm' }], undefined],
    [
      'is none beyond the newest 200',
      [said(), ...Array.from({ length: 200 }, (_, n) => said({ messageId: `${n}` }))],
      undefined,
    ],
  ])('in a chat %s', (_name, rows, expected) => {
    expect(receipt(chatRoom(rows))).toEqual(expected);
  });

  // Here the room belongs to "idle", so a thread that was never addressed shows up once it has
  // read, as "busy" does. The third case addresses its own author, who is left out, so only "away"
  // is waited for.
  test.each<[string, Partial<UserMessage>, string[] | undefined]>([
    ['waits for its agent', {}, ['idle next']],
    ['lists whoever else has read', { readBy: { busy: at(1) } }, ['busy 1', 'idle next']],
    ['never waits for the author', { thread: from('idle', 'idle', 'away') }, ['away offline']],
    ['takes a message to nobody as one to the room', { thread: from('busy') }, ['idle next']],
  ])('in an agent’s conversation %s', (_name, more, expected) => {
    const message: UserMessage = {
      kind: 'user',
      id: 'm',
      taskId: 't',
      text: 'Hi',
      createdAt: at(0),
      ...more,
    };
    expect(receipt(roomOf(entriesOf([message], 'idle'), 'idle', threads))).toEqual(expected);
  });
});

test('a room waits on each thread for the newest message that it has not answered', () => {
  // The answer's own id is the thread's name, and it quotes "m", which ties it to the first
  // message.
  const answer = (thread: string) => ({
    text: 'Done',
    messageId: thread,
    thread: from(thread),
    timestamp: at(5),
    replyTo: { messageId: 'm', author: 'user' },
  });
  const room = chatRoom([
    said({
      thread: to('idle', 'busy', 'asking', 'away'),
      repliedBy: { away: at(3), idle: at(4) },
      readBy: { asking: at(1) },
    }),
    answer('idle'),
    answer('busy'),
    said({ messageId: 'next', thread: to('busy', 'chat') }),
  ]);
  // "busy" answered "m" but then got "next", so it owes that one. "asking" has read "m" without
  // answering. "idle" and "away" have replied and owe nothing.
  expect([...room.waiting]).toEqual([
    ['busy', 'next'],
    ['asking', 'm'],
  ]);
  // "asking" owes an answer too, but it is held up by the user and so isn't working.
  expect(room.working).toEqual(['busy']);
  // "busy" is absent although it answered once, because its newest message from here is still
  // open.
  expect([...room.answeredHere]).toEqual(['idle', 'away']);
  // "idle" has both a reply stamp at minute 4 and an answer at minute 5. They count as one reply,
  // and the time is that of the answer.
  expect(room.answered.get('m')?.get('idle')).toEqual({ count: 1, at: at(5) });

  const address = { room, whoIs: () => ({ name: 'Another thread' }), readId: 'm', messageId: 'm' };
  // The first word is enough to tell the three states apart: "away" has replied, "asking" has only
  // read, and "topic" never got the message.
  expect(ids(['away', 'asking', 'topic']).map((each) => progressText(each, address).split(' ')[0])).toEqual([
    'Replied',
    'Read',
    'Not',
  ]);
});

test.each([
  ['a listed thread opens', 'idle', 'codex', { gone: false, name: 'Now', opens: true }],
  ['a chat is never deleted', 'topic', 'noriva', { gone: false, name: 'Now', opens: true }],
  [
    'a deleted thread keeps the name it had',
    'deleted',
    undefined,
    { gone: true, name: 'Then', opens: false },
  ],
] as const)('on a chip, %s', (_name, sessionId, provider, expected) => {
  const { who, gone, open } = recipientState(
    { sessionId },
    {
      room: chatRoom([]),
      // The two names show which source was used: "Now" is the current one, "Then" the one kept
      // from before.
      whoIs: () => ({ name: 'Now', provider }),
      named: new Map([[sessionId, 'Then']]),
      // A handler is given in each case, so a chip that doesn't open is the doing of
      // `recipientState`, not of a missing handler.
      onOpen() {},
    },
  );
  expect({ gone, name: who.name, opens: open !== undefined }).toEqual(expected);
});

describe('a forwarded chat', () => {
  const line = { eventId: 'e', messageId: 'm', author: 'Stored', by: 'user', text: 'Hi' } as const;

  test.each<[number, Partial<ForwardedMessages>, string, string | undefined]>([
    [1, {}, 'Forwarded chat · 1 message', undefined],
    [
      3,
      { omitted: 5 },
      'Forwarded chat · the latest 3 of 8 messages',
      'Codex can look up the other 5 if it needs them',
    ],
    [
      3,
      { omitted: 5, more: true },
      'Forwarded chat · the latest 3 messages',
      'Codex can look up the other 5 if it needs them',
    ],
    [0, { more: true }, 'Forwarded chat', 'Codex can look up earlier messages if it needs them'],
  ])('of %i lines and %j says how much went along', (count, more, caption, lookUp) => {
    // The same line is repeated, since only the number of messages matters to both texts. The
    // spread comes last so that a case can override `omitted`.
    const forwarded = {
      sessionId: 's',
      title: null,
      anchor: '',
      omitted: 0,
      messages: Array(count).fill(line),
      ...more,
    };
    expect([forwardCaption(forwarded), lookUpLine(forwarded, 'Codex')]).toEqual([caption, lookUp]);
  });

  // The cases follow the three ways to a name: a thread that the room knows, one that is gone and
  // keeps its stored name, and a provider without a conversation.
  test.each([
    [{ conversationId: 'idle' }, { mark: 'codex', name: 'Codex · Tests' }],
    [{ conversationId: 'deleted' }, { mark: 'claude', name: 'Stored' }],
    [{ provider: 'acp:gemini' }, { mark: 'acp:gemini', name: 'Gemini' }],
  ])('names the author %j', (by, expected) => {
    expect(lineAuthor({ ...line, by }, chatRoom([]))).toEqual(expected);
  });
});
