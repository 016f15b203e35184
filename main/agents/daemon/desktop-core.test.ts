/*
 * Drives the supervisor from outside and checks the three things that others see of it: its
 * status, what its listeners hear, and the commands that reach the daemon. Most tests bring a
 * played daemon up, let it speak or exit, and compare the outcome with the exact list of calls, so
 * that one telling too many fails as well. Two further tests cover the blocker that keeps the
 * computer awake and the pacing of status changes.
 */
import { setImmediate as settled } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import type { AgentConversationRow } from '../../conversation/threads/conversation-row.ts';
import { createAgentPower } from './agent-power.ts';
import { CoreUnavailableError } from './core-errors.ts';
import { supervising } from './daemon.fixture.ts';
import { pacedStatus } from './paced-status.ts';

const LIST = { op: 'sessions.list', limit: 30 } as const;
const ROW: AgentConversationRow = {
  sessionId: 's',
  provider: 'claude',
  title: 'A',
  running: true,
  needsYou: 0,
  stopUnconfirmed: false,
};
/**
 * An answer fits it with the payload hash 'abc' and the option 'allow'.
 */
const REQUEST = {
  id: 'r1',
  conversationId: 'c1',
  kind: 'permission',
  title: 'Edit?',
  payloadHash: 'abc',
  options: [{ id: 'allow', label: 'Allow', kind: 'allow_once' }],
};

test('a status keeps what can be read of it', async () => {
  const { core, running } = supervising();
  const grant = { id: 'g1', kind: 'rule', workspaceId: 'w1', createdAt: 5 };
  // Readable and unreadable parts are mixed on purpose. The second workspace has no path, so it
  // leaves the list, and the grant for 'w2' then has no folder to be shown with and goes too.
  await running({
    running: '2',
    unsent: 4,
    providers: {
      claude: { available: true, availability: 'signed_out', signedIn: true, source: 'elsewhere' },
    },
    workspaces: [{ id: 'w1', path: '/work' }, { id: 'w2' }],
    requests: [{ request: REQUEST }, { request: { id: 'r2' } }, null],
    grants: [
      { ...grant, secret: 1 },
      { ...grant, kind: 'forever' },
      { ...grant, workspaceId: 'w2' },
    ],
    ring: { holder: { deviceId: 'nameless' }, you: false, epoch: 1 },
  });
  // Strict equality also proves what is gone: the unknown source, the ring with a nameless holder
  // and the grant's extra field leave no key behind, not even an undefined one.
  expect(core.getStatus()).toStrictEqual({
    connection: 'online',
    providers: { claude: { available: true, signedIn: false }, codex: { available: false } },
    signingIn: null,
    meeting: { enabled: false, active: null },
    meetingApps: [],
    conversations: [],
    turnsRunning: 0,
    unsent: { events: 4, audio: 0 },
    localRequests: [{ request: REQUEST }],
    grants: [{ id: 'g1', kind: 'rule', createdAt: 5, folder: '/work' }],
  });
  // Paths are compared as they are, so a trailing slash finds no folder.
  expect([core.sharedFolderId('/work'), core.sharedFolderId('/work/')]).toEqual(['w1', undefined]);
});

test('what is malformed or unchanged reaches nobody', async () => {
  const answer = vi.fn();
  const { core, running, statuses } = supervising({ answer });
  const threads = vi.fn();
  core.onThreadChanged(threads);
  const rows = [ROW];
  const daemon = await running({ running: 1 });
  core.setConversations(rows);
  // The count so far is the baseline: from here on, only a real change may add to it.
  const told = statuses.length;
  // Each one fails in its own way: a `connected` that is no boolean, an answer to a request nobody
  // made, half a line, an operation that isn't offered, a thread that is no record.
  for (const message of [
    null,
    'status',
    { type: 'status', status: { connected: 'yes', running: 7 } },
    { type: 'response', id: '9', answer: { ok: true } },
    { type: 'ask', id: '1', request: { op: 'meeting.read', sessionId: 's', maxLines: 2.5 } },
    { type: 'ask', id: '1', request: { op: 'file.read', sessionId: 's', maxLines: 2 } },
    { type: 'thread.changed', thread: 7 },
    { type: 'stop.refused' },
  ]) {
    daemon.say(message);
  }
  daemon.report({ running: 1 });
  // The copy is another array with the same text. `setConversations` compares the text and keeps
  // its old array, so the status counts as unchanged.
  core.setConversations(structuredClone(rows));
  expect([statuses.length, answer.mock.calls, threads.mock.calls]).toEqual([told, [], []]);
  core.setConversations(rows.map((row) => ({ ...row, running: false })));
  expect(statuses.slice(told)).toMatchObject([{ turnsRunning: 1, conversations: [{ running: false }] }]);
});

test('a change that a listener brings about is the last that everybody hears of', async () => {
  const { core, running } = supervising();
  const daemon = await running();
  const told: [number, string | null][] = [];
  // Signs in while the status is being told. The change that this causes finds `emit` busy and
  // returns, and the loop there picks it up once the second listener has had its turn. Told at
  // once, it would reach that listener before the older status.
  core.onStatusChange(({ signingIn }) => void (signingIn ?? core.signIn('claude')));
  core.onStatusChange(({ turnsRunning, signingIn }) => told.push([turnsRunning, signingIn]));
  daemon.report({ running: 1 });
  expect(told).toEqual([
    [1, null],
    [1, 'claude'],
  ]);
});

test('a request ends with its answer, its deadline or its daemon, and not with a short run', async () => {
  const { core, latest, running, pass } = supervising();
  await expect(core.ask(LIST)).rejects.toThrow(CoreUnavailableError);
  const daemon = await running();
  // Their ids are 1 and 2. The refused request above took none, because it failed before it was
  // given one.
  const [answered, late] = [core.ask(LIST), core.ask(LIST)];
  // The look is a process of its own. Its exit must not end the requests, which belong to the long
  // run.
  void core.lookAgain('claude');
  await latest().exit(0);
  daemon.say({ type: 'response', id: '1', answer: { ok: true, result: 'sessions' } });
  // Exactly the deadline of a request. The second one gets its timeout as an ordinary answer and
  // doesn't reject.
  await pass(20_000);
  expect([await answered, await late]).toEqual([
    { ok: true, result: 'sessions' },
    { ok: false, code: 'timeout' },
  ]);
  // The expectation is attached before the exit, so the rejection has a handler when it comes.
  const lost = expect(core.ask(LIST)).rejects.toThrow(CoreUnavailableError);
  await daemon.exit(2);
  await lost;
});

// An answer that is found, one that fails, and a supervisor that was given no way to answer.
test.each([
  [async () => ({ ok: true, result: 'lines' }) as const, { ok: true, result: 'lines' }],
  [() => Promise.reject(new Error('locked')), { ok: false, code: 'meeting_unavailable' }],
  [undefined, { ok: false, code: 'failed' }],
])('the daemon’s question about a meeting is always answered (%#)', async (answer, given) => {
  const daemon = await supervising({ answer }).running();
  daemon.say({ type: 'ask', id: 'q', request: { op: 'meeting.read', sessionId: 's', maxLines: 5 } });
  await settled();
  expect(daemon.heard).toEqual([{ type: 'reply', id: 'q', answer: given }]);
});

test('only an answer to exactly what was asked here goes to the daemon', async () => {
  const { core, running } = supervising();
  const daemon = await running({ requests: [{ request: REQUEST }] });
  const answer = { payloadHash: 'abc', optionId: 'allow' };
  // An unknown request gives false and no error, which tells the caller to go by way of the back
  // end. A wrong hash for a known request throws instead, and neither reaches the daemon.
  expect(core.answerRequest('elsewhere', answer)).toBe(false);
  expect(() => core.answerRequest('r1', { ...answer, payloadHash: 'other' })).toThrow("That isn't an answer");
  expect(core.answerRequest('r1', answer)).toBe(true);
  expect(daemon.heard).toEqual([{ type: 'answer', requestId: 'r1', answer }]);
});

test('a new run hears how the ring stands, but no old claim', async () => {
  const { core, running } = supervising();
  const state = { enabled: true, awake: true, active: false, busy: false };
  const first = await running();
  core.setRingState({ ...state, claim: true });
  await first.exit(2);
  const second = await running();
  // The ring state is sent at the first status of a run only, so this second one adds nothing to
  // what was heard.
  second.report({ running: 1 });
  expect([first.heard, second.heard]).toEqual([
    [{ type: 'ring', ...state, claim: true }],
    [{ type: 'ring', ...state }],
  ]);
});

test('one sign-in at a time, which outdates an earlier look and can be cancelled', async () => {
  const onSeen = vi.fn();
  const { core, latest, commands } = supervising({ onSeen });
  // Two looks at the same agent share one process, which is why `commands` shows a single look
  // below.
  void Promise.all([core.lookAgain('claude'), core.lookAgain('claude')]);
  const look = latest();
  const signedIn = core.signIn('claude');
  await expect(core.signIn('codex')).rejects.toThrow('Another sign-in is already running.');
  // Resolves without a launch while the sign-in for the same agent runs.
  await core.lookAgain('claude');
  expect([commands(), core.getStatus().signingIn]).toEqual([['look', 'sign-in'], 'claude']);
  await latest().exit(0, 'signed in: {"available":true,"signedIn":true}');
  // The look began before the sign-in and ends after it. Its 'signed_out' is out of date by then,
  // so `onSeen` doesn't hear it.
  await look.exit(0, 'seen: {"availability":"signed_out"}');
  expect([await signedIn, onSeen.mock.calls]).toEqual([
    true,
    [['claude', { available: true, signedIn: true }]],
  ]);

  // The played process never exits here, so the cancelling itself has to settle the promise.
  const cancelled = core.signIn('codex');
  core.cancelSignIn();
  expect([await cancelled, latest().isKilled, core.getStatus().signingIn]).toEqual([false, true, null]);
});

test('a look that took long hides nothing that has become known since', async () => {
  const onSeen = vi.fn();
  let claude = { available: false, signedIn: true };
  const { core, latest } = supervising({ onSeen, external: () => ({ providers: { claude } }) });
  // `happens` runs between the launch and the exit, which is the time in which a look can become
  // outdated.
  async function lookWhile(happens: () => void) {
    const looked = core.lookAgain('claude');
    happens();
    await latest().exit(0, 'seen: {"available":true,"signedIn":true}');
    await looked;
  }
  // What is known about the agent differs before and after this look, so the result is dropped. In
  // the second round nothing changes, and it is passed on.
  await lookWhile(() => (claude = { available: false, signedIn: false }));
  expect(onSeen).not.toHaveBeenCalled();
  await lookWhile(() => {});
  expect(onSeen).toHaveBeenCalledOnce();
});

test('the computer is kept awake once, for as long as turns run', () => {
  // The blocker's id is 0, which is falsy: a check for truth alone would take it for no blocker
  // and never stop it.
  const blocker = { start: vi.fn(() => 0), stop: vi.fn(() => true) };
  const power = createAgentPower({ blocker, monitor: { on() {} }, setAsleep() {} });
  // Going to 3 starts the blocker and going back to 0 stops it. The first 0, the 5 and the last 0
  // change nothing.
  for (const count of [0, 3, 5, 0, 0]) power.turnsRunning(count);
  expect([blocker.start.mock.calls, blocker.stop.mock.calls]).toEqual([[['prevent-app-suspension']], [[0]]]);
});

// The rest grows with the list but not in proportion: five times as many conversations only double
// it from 1,000 to 2,000 ms.
test.each([
  [3, 250],
  [4_000, 1_000],
  [20_000, 2_000],
])(
  'with %d conversations, the first of a burst of changes is shown at once, its last after %d ms',
  async (count, rest) => {
    const { core, clock, running } = supervising();
    const daemon = await running();
    core.setConversations(Array(count).fill(ROW));
    const told: number[] = [];
    core.onStatusChange(pacedStatus(({ unsent }) => told.push(unsent.events), clock.schedule));
    for (const unsent of [1, 2, 3]) daemon.report({ unsent });
    expect([told, clock.untilNext()]).toEqual([[1], rest]);
    // The first rest ends by telling 3, and 2 is never told. The second passes with no news, so
    // the 4 that follows is shown at once.
    clock.pass(2 * rest);
    daemon.report({ unsent: 4 });
    expect(told).toEqual([1, 3, 4]);
  },
);
