import { describe, expect, test } from 'vitest';
import type { AgentTurn } from '../../../main/conversation/events/agent-turn.ts';
import type {
  ConversationMessage,
  UserMessage,
} from '../../../main/conversation/message-list/conversation-message.ts';
import { aTurn } from '../../conversation/turn/turn.fixture.ts';
import { chainStart, feedRows, mayWithdraw } from './feed-rows.ts';

const at = (minute: number) => `2026-01-05T09:0${minute}:00.000Z`;

function message(taskId: string, fields: Partial<UserMessage> = {}): UserMessage {
  return { kind: 'user', id: taskId, taskId, text: '', createdAt: at(0), ...fields };
}

function turn(taskId: string, fields: Partial<AgentTurn> = {}): ConversationMessage {
  return { kind: 'agent', id: `${taskId}:agent`, turn: aTurn({ taskId, ...fields }) };
}

function between(author: string, to: string, fields: Partial<UserMessage> = {}): Partial<UserMessage> {
  return { thread: { by: 'thread', author: { sessionId: author }, to: [{ sessionId: to }] }, ...fields };
}

const failed = (code: string) =>
  ({ status: 'failed', error: { code, message: '', retryable: true } }) as const;

function drawn(messages: ConversationMessage[], proposalsOn = true): string[] {
  return feedRows(messages, { sessionId: 'here', name: 'Claude', proposalsOn }).map((row) => {
    if (row.kind === 'turn') return 'turn';
    if (row.kind !== 'event')
      return `${row.kind}${row.waits ? ' waits' : ''}${row.inBlock ? ' in block' : ''}`;
    const name = row.event.kind === 'limit' && row.event.reset ? 'reset' : row.event.kind;
    return `${name} at ${row.at?.[15]}${row.unreached ? ' unreached' : ''}`;
  });
}

describe('an automatic follow-up', () => {
  const limit = { limit: true } as const;
  const background = { background: { status: 'completed' } } as const;

  test.each<[string, UserMessage['follow'], Partial<AgentTurn>, string[]]>([
    ['after a limit, once begun', limit, { status: 'running', startedAt: at(5) }, ['reset at 5', 'turn']],
    ['after a limit, behind another turn', limit, { status: 'queued' }, ['limit at 0']],
    ['that still waits for the limit', limit, { status: 'queued', wait: {} }, ['turn']],
    ['that runs without a start', limit, { status: 'running' }, ['turn']],
    [
      'that began and never ran',
      limit,
      { ...failed('not_started'), startedAt: at(5) },
      ['limit at 0 unreached'],
    ],
    ['that expired', background, failed('wait_expired'), ['background at 0 unreached']],
    ['that ran and failed', background, failed('agent_error'), ['background at 0', 'turn']],
    ['of no known kind', {}, failed('wait_expired'), ['turn']],
  ])('%s', (_, follow, fields, rows) => {
    expect(drawn([message('a', { follow }), turn('a', fields)])).toEqual(rows);
  });
});

test.each<[string, Partial<UserMessage>, Partial<AgentTurn>, string[]]>([
  ['behind another stands for its turn', {}, { status: 'queued' }, ['user waits']],
  ['of the product AI does too', { actor: 'noriva' }, { status: 'queued' }, ['noriva waits']],
  ['held by a limit shows its turn', {}, { status: 'queued', wait: {} }, ['user', 'turn']],
  ['for a computer that is away shows its turn', {}, { status: 'offline' }, ['user', 'turn']],
  ['that this thread sent has no line', between('here', 'there'), { status: 'queued' }, ['thread', 'turn']],
])('a message %s', (_, fields, standing, rows) => {
  expect(drawn([message('a', fields), turn('a', standing)])).toEqual(rows);
});

test('what a thread sends while it works belongs to that turn, until somebody else writes or it ends', () => {
  const sent = (minute: number, to = 'there') =>
    message(`s${minute}`, between('here', to, { createdAt: at(minute) }));
  const ended = turn('a', { startedAt: at(1), finishedAt: at(4) });
  const hidden = message('f', { follow: {} });
  expect(drawn([ended, sent(1), hidden, sent(2, 'here'), sent(4), sent(5)])).toEqual([
    'turn',
    'thread in block',
    'thread in block',
    'thread',
  ]);
  const running = turn('a', { status: 'running', startedAt: at(1) });
  expect(drawn([running, sent(8), message('b'), sent(9)])).toEqual([
    'turn',
    'thread in block',
    'user',
    'thread',
  ]);
});

test('without proposals, only a line of the product AI that is no message keeps its author', () => {
  const messages = [
    message('a', between('there', 'here')),
    message('b', { actor: 'noriva', messageId: 'b' }),
    message('c', { actor: 'noriva' }),
  ];
  expect(drawn(messages, false)).toEqual(['user', 'user', 'noriva']);
});

test('a chain is told of under the last message that somebody wrote for it', () => {
  const start = message('b', { chain: 'cause' });
  const others = [{ follow: {} }, { actor: 'noriva' } as const, between('here', 'here')].map((fields) =>
    message('c', { chain: 'cause', ...fields }),
  );
  expect(chainStart([message('a', { chain: 'cause' }), start, ...others], 'cause', 'here')).toBe(start);
  expect(chainStart([message('a')], undefined, 'here')).toBeUndefined();
});

test.each<[string, Partial<UserMessage>, boolean]>([
  ['plain words', {}, true],
  ['words addressed here', { thread: { by: 'user', to: [{ sessionId: 'here' }] } }, true],
  ['words for another thread too', { thread: { by: 'user', to: [{ sessionId: 'there' }] } }, false],
  ['words of the product AI', { actor: 'noriva' }, false],
  ['words of another thread', between('there', 'here'), false],
])('withdrawing %s', (_, fields, may) => {
  expect(mayWithdraw(message('a', fields), 'here')).toBe(may);
});
