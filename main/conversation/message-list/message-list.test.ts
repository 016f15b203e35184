/*
 * Feeds invented logs and kept writes to the list builder and its helpers, and checks which lines
 * come out, in what order and in what state. The events come from fixtures with minute() as their
 * clock, and ids() shrinks a result to short strings so that one array shows both order and state.
 * The groups begin with the log alone, then add writes that are still kept here, then writes
 * addressed to other conversations. The last group joins turns of the agent's own history to the
 * log before a list is built from it.
 */
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { localReadState, withLocalTurns } from '../events/local-turns.ts';
import { asked, event, minute, turned } from '../events/log.fixture.ts';
import { NORIVA_AUTHOR, type SessionEvent } from '../events/session-event.ts';
import type { ConversationMessage } from './conversation-message.ts';
import { settledSends, startComposition, startingSends } from './kept-sends.ts';
import type { AgentSend, AgentSendBody, ChatSend, ThreadStart, ThreadStartBody } from './kept-writes.ts';
import { buildMessages } from './message-list.ts';
import { outgoingOf } from './outgoing-echoes.ts';

const list = (events: SessionEvent[], sends: AgentSend[] = []) => buildMessages(events, sends, 'codex');

/** The ids in order; a kept message says how it stands. */
function ids(messages: readonly ConversationMessage[]): string[] {
  // Parts that are undefined or false are filtered out, so a plain message gives its bare id, and
  // a kept one that failed for the network gives "send:m:user goes again".
  return messages.map((message) => {
    if (message.kind === 'agent') return [message.id, message.turn.error?.code].filter(Boolean).join(' ');
    return [message.id, message.pending && 'pending', message.goesAgain && 'goes again']
      .filter(Boolean)
      .join(' ');
  });
}

/**
 * The key is made after the body is spread, so a test that changes the conversation changes the
 * key too: send('m', { sessionId: 'A' }) gets "m:A", and without a body it is "m:here". The fields
 * are spread last and can add a failure.
 */
function send(
  messageId: string,
  body: Partial<AgentSendBody> = {},
  fields: Partial<AgentSend> = {},
): AgentSend {
  const sent = { sessionId: 'here', clientMessageId: messageId, text: `Send ${messageId}`, ...body };
  return { kind: 'agent', key: `${messageId}:${sent.sessionId}`, at: minute(30), body: sent, ...fields };
}

describe('the stored log', () => {
  test('is read in the order in which people spoke and agents began', () => {
    // The events are deliberately not in order of time. Task "late" is asked at minute 0 and
    // begins at minute 5, so the other task and the note come between its message and its answer.
    const events = [
      asked('late', minute(0)),
      turned('late', minute(9), { startedAt: minute(5) }),
      asked('same', minute(3)),
      turned('same', minute(3), { finishedAt: minute(3) }),
      turned('lost', minute(9)),
      turned('live', minute(1), { status: 'running' }),
      event({ id: 'note', author: NORIVA_AUTHOR, timestamp: minute(4), content: 'Codex is done.' }),
      event({ id: 'silent', author: NORIVA_AUTHOR, timestamp: minute(4) }),
    ];
    // "lost" has no message to date it and comes first although its event is of minute 9; "live"
    // has none either but still runs, so it comes last. "same" has one time for both halves, where
    // the stable sort keeps the message before its turn. The event without content gives no line.
    expect(ids(list(events))).toEqual([
      'lost:agent',
      'late:user',
      'same:user',
      'same:agent',
      'note',
      'late:agent',
      'live:agent',
    ]);
  });

  // A withdrawn turn takes its whole task out of the list, so the message of "b" goes along with
  // its turn.
  test('shows the last writing of a message, and nothing of a withdrawn task', () => {
    // The second event keeps the task "a" but has an id of its own, which shows that the later
    // event replaces the earlier one as a whole, id included.
    const rewritten = { ...asked('a', minute(1), {}, 'Better'), id: 'second' };
    const events = [
      asked('a', minute(0)),
      rewritten,
      asked('b', minute(2)),
      turned('b', '', { withdrawn: true }),
    ];
    expect(list(events)).toMatchObject([{ id: 'second', text: 'Better' }]);
  });

  // The hand-off is put beside the metadata that the fixture made, so the to-do and the inbox item
  // are both present and the text decides which of them is shown.
  test('shows a handed to-do beside words, and in place of none', () => {
    const handed = (text: string) => {
      const message = asked('a', minute(0), { todo: { id: 't', title: 'Buy' } }, text);
      return event({
        ...message,
        customMetadata: { ...message.customMetadata, inboxHandOff: { inboxItemId: 'i' } },
      });
    };
    expect(list([handed('Today')])).toMatchObject([{ text: 'Today', todo: { id: 't', title: 'Buy' } }]);
    const [card] = list([handed('')]);
    // Without words the card itself becomes the text, named by the inbox item "i" and not by the
    // to-do "t". The separate to-do has to go then, or it would be shown twice.
    expect(card).toMatchObject({ text: '@[todo:i]' });
    expect(card).not.toHaveProperty('todo');
  });

  // The stored error says that it can be retried. The list turns that off, because sending again
  // needs a message of the user, and this one came from a limit.
  test('offers no retry for a turn that no message of the user started', () => {
    const failed = { status: 'failed', error: { code: 'x', retryable: true } };
    const [, turn] = list([asked('a', minute(0), { origin: 'limit' }), turned('a', minute(1), failed)]);
    expect(turn).toMatchObject({ turn: { error: { retryable: false } } });
  });

  // Both mirrors answer "m", the message id of task "a", so their recipients are gathered under
  // that task and the mirrors leave the list. Room A is named by both and is listed once.
  test('turns mirrors of an answer into the conversations that got it', () => {
    const mirror = (taskId: string, ...rooms: string[]) =>
      asked(taskId, minute(2), {
        copy: 'mirror',
        authorKind: 'user',
        to: rooms.map((sessionId) => ({ sessionId })),
        replyTo: { messageId: 'm', author: 'codex' },
      });
    const log = [
      asked('a', minute(0), { messageId: 'm' }),
      turned('a', minute(1)),
      mirror('x', 'A', 'B'),
      mirror('y', 'A'),
    ];
    expect(list(log)).toMatchObject([{ id: 'a:user' }, { id: 'a:agent', sentBack: ['A', 'B'] }]);
  });

  // A steered notice that failed becomes a message with a failed turn below it, unless it has an
  // author: the one from "noriva" stays among the items of the turn.
  test('brings back the words that a turn ended without reading', () => {
    // The author is left undefined for words of the user, and that is what separates them from
    // words that were steered in by something else.
    const steer = (id: string, author?: string) => {
      return { id, type: 'notice', status: 'failed', notice: { code: 'steered', text: id, author } };
    };
    const items = [steer('one'), steer('noriva', 'noriva'), steer('two')];
    const messages = list([asked('a', minute(0)), turned('a', minute(1), { items, finishedAt: minute(2) })]);
    // The first entry, the message "a:user", is cut off. Each unread steer brings its own pair, in
    // the order of the items.
    expect(ids(messages).slice(1)).toEqual([
      'a:agent',
      'one:user',
      'one:agent not_read',
      'two:user',
      'two:agent not_read',
    ]);
    // The notice carries no message with a time, so the words are dated by the end of the turn,
    // minute 2.
    expect(messages.slice(1, 3)).toMatchObject([
      { turn: { items: [{ id: 'noriva' }] } },
      { text: 'one', createdAt: minute(2) },
    ]);
  });
});

describe('a kept message', () => {
  // Each row gives the failure fields and the lines expected for them. No failure means pending,
  // and a network failure only marks the message, since it goes again by itself. Other failures
  // add a failed turn, whose code is "send_failed" unless it is one of the two that are passed on.
  test.each<[string, Partial<AgentSend>, string[]]>([
    ['is on its way', {}, ['send:m:user pending']],
    ['waits for the connection', { failure: 'network' }, ['send:m:user goes again']],
    ['was refused', { failure: 'refused', code: 'other' }, ['send:m:user', 'send:m:agent send_failed']],
    [
      'has lost its folder',
      { failure: 'unknown', code: 'workspace_not_found' },
      ['send:m:user', 'send:m:agent workspace_not_found'],
    ],
    [
      'lacks a file',
      { failure: 'refused', code: 'context_incomplete', reason: 'No file' },
      ['send:m:user', 'send:m:agent context_incomplete'],
    ],
  ])('%s', (_, fields, expected) => {
    const messages = list([], [send('m', {}, fields)]);
    expect(ids(messages)).toEqual(expected);
    // Only the row with a reason gets here: the reason is carried into the error for an incomplete
    // context alone.
    if (fields.reason) expect(messages[1]).toMatchObject({ turn: { error: { message: fields.reason } } });
  });

  // Showing and settling are separate steps. The event of a message is enough to hide the kept
  // one, but the write is kept until a turn for it is in the log.
  test('gives way to its event, and is settled by its turn', () => {
    const echo = asked('a', minute(0), { clientMessageId: 'm' });
    // The refused send shows neither its own line nor a failed turn once the log has the message.
    // "toString" is a name that plain objects inherit, so a lookup by id in such an object would
    // find it by mistake and hide the second send.
    const sends = [send('m', {}, { failure: 'refused' }), send('toString')];
    expect(ids(list([echo], sends))).toEqual(['a:user', 'send:toString:user pending']);
    expect(settledSends([echo], sends)).toEqual([]);
    expect(settledSends([echo, turned('a', minute(1))], sends)).toEqual(['m:here']);
  });

  // A steer has three places in turn: a pending notice in the running turn, a message of its own
  // when no running turn can take it, and nothing once the log carries it.
  test('stands inside the turn into which it goes', () => {
    const interjection = send('m', { interject: true, text: 'Faster' });
    const running = turned('a', minute(0), { status: 'running' });
    // The match also fixes the length of the list, so the steer must not appear a second time as
    // its own message.
    expect(list([running], [interjection])).toMatchObject([
      {
        turn: { items: [{ id: 'steer-m', status: 'pending', notice: { code: 'steered', text: 'Faster' } }] },
      },
    ]);
    expect(ids(list([turned('a', minute(0))], [interjection]))).toEqual(['a:agent', 'send:m:user pending']);

    const notice = {
      id: 'steer-m',
      type: 'notice',
      status: 'completed',
      notice: { code: 'steered', text: '' },
    };
    // The notice is found by its id, made from the message id, so it counts although its text
    // differs from what was sent.
    const carried = turned('a', minute(0), { items: [notice] });
    expect(ids(list([carried], [interjection]))).toEqual(['a:agent']);
    // Here no event of the message itself is needed; the notice in the turn settles the write.
    expect(settledSends([carried], [interjection])).toEqual([interjection.key]);
  });
});

describe('a message to other conversations', () => {
  const start = (
    key: string,
    body: Partial<ThreadStartBody> = {},
    fields: Partial<ThreadStart> = {},
  ): ThreadStart => ({
    kind: 'thread',
    key,
    at: minute(1),
    body: { provider: 'claude', messageId: 'm', words: 'Hello', parent: 'here', ...body },
    ...fields,
  });
  const elsewhere = (sessionId: string, fields: Partial<AgentSend> = {}) =>
    send('m', { sessionId, sourceSessionId: 'here', text: 'Hello' }, fields);

  // All writes share the message id "m" and fold into one echo. Its text and time come from the
  // first write, a send of minute 30, although the starts and the chat message are of minute 1.
  test('is one line for all whom it addresses', () => {
    // The two sends to A count as one recipient, and the failure of the first stays although the
    // second has none. The third goes to the conversation it came from, so it is no outgoing
    // message.
    const sends = [
      elsewhere('A', { failure: 'refused' }),
      elsewhere('A'),
      send('own', { sourceSessionId: 'here' }),
    ];
    const chat: ChatSend = {
      kind: 'chat',
      key: 'k',
      at: minute(1),
      body: { sessionId: 'chat', text: 'Hello', source: { sessionId: 'here', messageId: 'm' } },
      failure: 'unknown',
    };
    // The first two starts have no thread yet and are known by their agent alone, so they share
    // one entry. The one being deleted is skipped.
    const echoes = outgoingOf(
      'here',
      sends,
      [start('1'), start('2'), start('3', { deleting: true })],
      [chat],
    );
    // The chat message failed too, but a retry is offered just for agent conversations, so "retry"
    // holds A alone.
    expect(echoes).toStrictEqual([
      {
        messageId: 'm',
        source: 'here',
        text: 'Hello',
        at: minute(30),
        to: [{ sessionId: 'A' }, { provider: 'claude' }, { sessionId: 'chat' }],
        failed: true,
        failedTo: [{ sessionId: 'A' }, { sessionId: 'chat' }],
        retry: ['A'],
      },
    ]);
    const failed = { to: [{ sessionId: 'A' }, { sessionId: 'chat' }], retry: ['A'] };
    expect(buildMessages([], [], 'codex', echoes)).toMatchObject([{ id: 'send:m:user', failed }]);

    const echoed = { clientMessageId: 'm', messageId: 'm', authorKind: 'user', to: [{ sessionId: 'A' }] };
    // The log knows only recipient A. The echo adds the two others to that message and marks the
    // failure there, instead of adding a second line.
    expect(buildMessages([asked('a', minute(0), echoed)], [], 'codex', echoes)).toMatchObject([
      {
        id: 'a:user',
        failed,
        thread: { to: [{ sessionId: 'A' }, { provider: 'claude' }, { sessionId: 'chat' }] },
      },
    ]);
  });

  // The new thread can show its first message before a send to it exists. What the start carries
  // is turned into a composition: a mention of the thread, the words, the context and the quoted
  // message of the parent.
  test('that starts a thread is also the thread’s first message, until that is kept itself', () => {
    const started = start('1', {
      id: 'new',
      todos: [{ id: 't' }],
      sources: [{ kind: 'file', id: 'f' }],
      replyTo: 'q',
    });
    const composition = {
      v: 1,
      parts: [
        { kind: 'mention', sessionId: 'new' },
        { kind: 'text', text: 'Hello' },
        { kind: 'context', type: 'todo', id: 't' },
        { kind: 'context', type: 'file', id: 'f' },
      ],
      quotes: [{ sessionId: 'here', messageId: 'q' }],
    };
    expect(startComposition(started.body, 'new')).toStrictEqual(composition);
    expect(startingSends([started], [])).toMatchObject([
      { key: 'm:new', body: { sessionId: 'new', composition } },
    ]);
    // A kept send of the same message to the same thread takes over, or the message would be shown
    // twice.
    expect(startingSends([started], [send('m', { sessionId: 'new' })])).toEqual([]);
    // The first start has no thread id yet, so there is no conversation to show it in; the second
    // has one but no words.
    expect(startingSends([start('1'), start('2', { id: 'new', words: '' })], [])).toEqual([]);
  });
});

describe('turns of the agent’s own history', () => {
  const local = (id: string, at?: string, aliases?: string[]) => ({
    id,
    at,
    aliases,
    user: `Ask ${id}`,
    reply: id,
  });
  const stored = [asked('a', minute(5)), turned('a', minute(6), { providerTurnId: 'known' })];

  // "y" is left out because its alias "known" is the provider's id of the stored turn. "z" says
  // minute 2 but follows "y" in the history, so it is moved to minute 6, the time of that turn,
  // and keeps its place behind it.
  test('join the log where they belong, unless it has them', () => {
    const events = withLocalTurns(
      stored,
      [local('x', minute(1)), local('y', undefined, ['known']), local('z', minute(2))],
      'codex',
    );
    expect(events.map(({ id, timestamp }) => [id, timestamp])).toEqual([
      ['local:x:user', minute(1)],
      ['local:x:agent', minute(1)],
      ['a:user', minute(5)],
      ['a:agent', minute(6)],
      ['local:z:user', minute(6)],
      ['local:z:agent', minute(6)],
    ]);
    expect(ids(list(events)).slice(0, 2)).toEqual(['local:x:user', 'local:x:agent']);
  });

  // Both local turns ask the same words, so text alone can't tell them apart. The one of minute 5
  // may belong to a message of minute 5 and is held back; the one of minute 1 is too early for
  // that.
  test('stay out while they may be the turn of a message whose own is not named yet', () => {
    const ask = (id: string, at?: string) => ({ ...local(id, at), user: 'Go on' });
    // Keeps just the ids of the local user messages, one for each local turn that was let in.
    const shown = (events: SessionEvent[], sent: { text: string; at: string }[] = []) =>
      withLocalTurns(events, [ask('earlier', minute(1)), ask('x', minute(5))], 'claude', sent).flatMap(
        ({ id }) => (id.startsWith('local:') && id.endsWith(':user') ? id : []),
      );
    const both = ['local:earlier:user', 'local:x:user'];
    expect(shown([], [{ text: 'Go on', at: minute(5) }])).toEqual(['local:earlier:user']);
    // One more character makes it another message, so nothing is held back.
    expect(shown([], [{ text: 'Go on!', at: minute(5) }])).toEqual(both);

    const message = asked('a', minute(5), {}, 'Go on');
    // A queued turn has no provider id yet and keeps "x" out. An id of its own or a stop settles
    // the question, and "x" is then a turn in its own right.
    const turn = (task: StoredRecord) => shown([message, turned('a', minute(5), task)]);
    expect(shown([message])).toEqual(['local:earlier:user']);
    expect(turn({ status: 'queued' })).toEqual(['local:earlier:user']);
    expect(turn({ status: 'running', providerTurnId: 'other' })).toEqual(both);
    expect(turn({ status: 'stopped' })).toEqual(both);
    // The agent has gone on, so nothing more will be heard of the turn before.
    const next = [asked('b', minute(7)), turned('b', minute(7), { providerTurnId: 'next' })];
    expect(shown([message, turned('a', minute(5), { status: 'running' }), ...next])).toEqual(both);
  });

  test('wait while a turn runs or cannot be told apart', () => {
    expect(localReadState(stored, 'codex')).toEqual({ running: false, unmatched: false });
    // Neither turn has a provider id. For codex this leaves the log unmatched, for claude it
    // doesn't, while a log with a cancelled turn reads as running for both.
    const unnamed = [turned('a', minute(0)), turned('b', minute(1), { status: 'cancelled' })];
    expect(localReadState(unnamed, 'codex')).toEqual({ running: true, unmatched: true });
    expect(localReadState(unnamed, 'claude')).toEqual({ running: true, unmatched: false });
  });
});
