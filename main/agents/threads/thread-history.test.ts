import { expect, test, vi } from 'vitest';
import { recordOf } from '../../base/values/stored-values.ts';
import type { LocalTurn } from '../../conversation/events/local-turns.ts';
import type { ThreadTurns } from '../../library/conversations/agent-thread.ts';
import { HALYARD, HERE, startAgentWork } from '../agent-work.fixture.ts';
import { CoreUnavailableError } from '../daemon/core-errors.ts';
import type { DesktopCore } from '../daemon/desktop-core.ts';
import { mergeBoundedTurns, positionOf } from './bounded-turns.ts';
import { createThreadHistory } from './thread-history.ts';

const turn = (id: string, more?: Partial<LocalTurn>): LocalTurn => ({ id, user: id, reply: 'ok', ...more });
const [A, B, C, D] = [turn('A'), turn('B'), turn('C'), turn('D')];
const FULL_C = turn('C', { reply: 'ok, and more' });
const at = (first: number | undefined, ...turns: LocalTurn[]): ThreadTurns =>
  first === undefined ? { turns } : { turns, bounds: { first, last: first + turns.length - 1 } };

test.for<[string, ThreadTurns, ThreadTurns, ThreadTurns]>([
  ['goes on', at(10, A, B, C), at(12, FULL_C, D), at(10, A, B, FULL_C, D)],
  ['is cut shorter', at(0, A, FULL_C), at(1, C), at(0, A, FULL_C)],
  ['ends inside', at(0, A, C, B), at(1, FULL_C, D), at(0, A, FULL_C, B)],
  ['begins earlier', at(2, C), at(0, A, B, C), at(2, C)],
  ['has moved past', at(0, A, B), at(8, C, D), at(8, C, D)],
  ['may lie anywhere', at(0, A, B), at(undefined, C, D), at(0, A, B)],
  [
    'knows a turn by another id',
    at(undefined, turn('A', { aliases: ['a'] })),
    at(4, turn('X', { aliases: ['b', 'a'], items: [1] }), B),
    at(4, turn('A', { aliases: ['a', 'b'], items: [1] }), B),
  ],
])('a bounded read that %s', ([, stored, returned, merged]) => {
  expect(mergeBoundedTurns(stored, returned)).toEqual(merged);
});

test('turns have a position only where the last one’s place can be theirs', () => {
  const positions = [positionOf(2, 1), positionOf(5, 3), positionOf(1, 2.5), positionOf(0, 3)];
  expect(positions).toEqual([{ first: 0, last: 1 }, undefined, undefined, undefined]);
});

async function startHistory() {
  const work = await startAgentWork();
  const { api, library, clock, status } = work;
  const thread = { provider: 'claude', deviceId: HERE, workspaceId: HALYARD.id, threadId: 't' } as const;
  const { threadId: providerThreadId, ...place } = thread;
  const { sessionId } = await api.createAgentConversation({ ...place, providerThreadId });
  await library.add(await api.getSession(sessionId));
  const ask = vi.fn<DesktopCore['ask']>();
  const thisComputer = () => status.thisMacId;
  return {
    ...work,
    thread,
    sessionId,
    ask,
    history: createThreadHistory({ core: { ask }, api, library, thisComputer, now: clock.now }),
    answers: (result: object) => ask.mockResolvedValue({ ok: true, result }),
    asksOfBackEnd: () => work.line.sentTo(/history$/).map(({ query }) => recordOf(query).renew),
  };
}

test('a refresh stores what the daemon reads, and no poor answer takes that away', async () => {
  const { history, library, thread, sessionId, ask, answers, asksOfBackEnd } = await startHistory();
  const statuses = [];
  for (const result of [
    { turns: [], bounded: true, empty: true },
    { turns: [], bounded: true },
    { turns: [{ ...A, unverified: true }, 'nonsense', B], tailOrdinal: 1 },
    { turns: [B, C], bounded: true, tailOrdinal: 2 },
    { turns: [], bounded: true },
    {},
  ]) {
    answers(result);
    statuses.push(await history.refresh(sessionId));
  }
  ask.mockResolvedValue({ ok: false, code: 'timeout' });
  statuses.push(await history.refresh(sessionId));
  expect(statuses).toEqual([
    'no_history',
    'unavailable',
    'read',
    'read',
    'read',
    'unavailable',
    'unavailable',
  ]);
  expect(await library.threadReplayOf(thread)).toEqual(at(0, A, B, C));
  expect(asksOfBackEnd()).toEqual([]);
});

test('the back end is asked without a daemon and for another computer, and nobody while a turn runs', async () => {
  const { history, library, sends, sessionId, status, ask, asksOfBackEnd, keptSends } = await startHistory();
  ask.mockRejectedValue(new CoreUnavailableError());
  expect(await history.refresh(sessionId)).toBe('read');
  await history.keepFollowing(sessionId);
  expect(ask).toHaveBeenLastCalledWith(
    expect.objectContaining({ conversationId: sessionId, renewOnly: true }),
  );

  await library.getAgentConversation(sessionId);
  await sends.send(sessionId, 'one');
  await expect.poll(keptSends).toEqual([]);
  await history.refresh(sessionId);
  status.thisMacId = 'another';
  await history.refresh(sessionId);
  expect([ask.mock.calls.length, asksOfBackEnd()]).toEqual([2, [undefined, 'only', undefined]]);
});

test('a thread that is only looked at is read once, and then follows the daemon’s notices', async () => {
  const { history, thread, clock, ask, answers } = await startHistory();
  const notice = { provider: 'claude', threadId: 't', conversationId: 't' } as const;
  answers({ turns: [A] });
  expect((await history.open(thread)).messages).toHaveLength(2);
  await history.changed(notice, [B]);
  await history.running(notice, { user: 'C' });
  clock.pass(89_999);
  expect(await history.open(thread)).toMatchObject({
    messages: { length: 4 },
    runningInOwnApp: { user: 'C' },
  });
  clock.pass(1);
  expect((await history.open(thread)).runningInOwnApp).toBeUndefined();
  expect(ask).toHaveBeenCalledOnce();
});

test('a turn reported of a thread that nobody has read yet is not taken for the whole thread', async () => {
  const { history, thread, ask, answers } = await startHistory();
  const { deviceId: _, ...notice } = thread;
  await history.changed({ ...notice, conversationId: 't' }, [C]);
  ask.mockResolvedValue({ ok: false, code: 'timeout' });
  expect((await history.open(thread)).messages).toHaveLength(2);
  answers({ turns: [A, B, C], bounded: true, tailOrdinal: 9 });
  expect((await history.open(thread)).messages).toHaveLength(6);

  const conversation = await startHistory();
  conversation.answers({ turns: [A, B, C], bounded: true, tailOrdinal: 9 });
  await conversation.history.changed({ ...notice, conversationId: conversation.sessionId }, [C]);
  const messages = async () =>
    recordOf(await conversation.library.getAgentConversation(conversation.sessionId)).messages;
  expect(await messages()).toHaveLength(2);
  await conversation.history.refresh(conversation.sessionId);
  expect(await messages()).toHaveLength(6);
});
