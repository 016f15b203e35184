/*
 * Checks the row that summarize makes of a conversation's events, and that deciderEvents picks few
 * events without changing that row. A table goes through the states of a single turn, and further
 * tests add a second turn, an unsent message and a stop the user has seen. Generated logs then
 * compare the row of the chosen events with that of the whole log, and a guarded generator shows
 * how far back the reading goes.
 */
import fc from 'fast-check';
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { LIVE_TURN_STATUSES } from '../events/agent-turn.ts';
import { asked, minute, turned } from '../events/log.fixture.ts';
import type { SessionEvent } from '../events/session-event.ts';
import type { AgentSend } from '../message-list/kept-writes.ts';
import { deciderEvents, isUnread, summarize } from './conversation-row.ts';

const agent = { provider: 'codex', deviceId: 'mac', model: 'm' } as const;
const session = { id: 's', title: '' };

/**
 * Unread by default, because an unconfirmed stop calls for the user only while unread.
 */
function row(events: SessionEvent[], { unread = true, sends = [] as AgentSend[] } = {}) {
  return summarize(session, agent, events, sends, unread);
}

/**
 * One message and the agent's turn for it a minute later; the fields override what the turn says.
 */
const task = (fields: StoredRecord) => [asked('a', minute(0)), turned('a', minute(1), fields)];
const request = { id: 'r', conversationId: 's', kind: 'plan', title: 'Plan', payloadHash: 'h' };
/**
 * The code fills the row's limited field, while retryable alone makes the failure need the user.
 */
const limited = { code: 'usage_limit', retryable: true };

describe('a conversation’s row', () => {
  // A turn that is stopping, offline or paused builds on idle, since it has no running task; only
  // the stopping one still counts as running.
  const idle = { running: false, needsYou: 0, stopUnconfirmed: false };
  const busy = { running: true, runningTaskId: 'a', currentTaskId: 'a', needsYou: 0, stopUnconfirmed: false };
  const tool = { toolKind: 'execute', title: 'Ran tests' };
  // These counts return as the row's changes. Without edits, kept checkpoints still give changes,
  // with 0 added and 0 removed.
  const diff = { path: 'a', diff: '', added: 2, removed: 1 };

  test.each<[string, StoredRecord, StoredRecord]>([
    ['queued', { status: 'queued' }, busy],
    [
      'running a command',
      { status: 'running', items: [{ id: '1', type: 'tool', status: 'in_progress', tool }] },
      { ...busy, activity: 'command' },
    ],
    [
      'asking',
      { status: 'running', request },
      { ...busy, needsYou: 1, request: { ...request, options: [] } },
    ],
    ['stopping', { status: 'stopping' }, { ...idle, running: true, stopping: true }],
    ['offline', { status: 'offline' }, { ...idle, offline: true, currentTaskId: 'a' }],
    [
      'paused',
      { status: 'queued', wait: { reason: 'usage_limit', resetsAt: minute(9) } },
      { ...idle, paused: { resetsAt: minute(9) }, currentTaskId: 'a' },
    ],
    [
      'at its limit',
      { status: 'failed', error: limited, reminder: true },
      { ...idle, needsYou: 1, outcome: 'failed', limited: { taskId: 'a', reminder: true, model: 'm' } },
    ],
    ['failed for good', { status: 'failed', error: {} }, { ...idle, outcome: 'failed' }],
    ['lost', { status: 'failed', error: { code: 'outcome_unknown' } }, { ...idle, outcome: 'unknown' }],
    ['stopped', { status: 'stopped' }, { ...idle, outcome: 'stopped' }],
    [
      'maybe stopped',
      { status: 'stopped', stopConfirmed: false },
      { ...idle, needsYou: 1, stopUnconfirmed: true },
    ],
    [
      'done',
      {
        undone: { files: 1 },
        items: [{ id: '1', type: 'tool', status: 'completed', tool: { ...tool, content: [{ diff }] } }],
      },
      { ...idle, preview: 'Did a', changes: { taskId: 'a', added: 2, removed: 1, undone: true } },
    ],
    [
      'done with files kept',
      { checkpointed: 2 },
      { ...idle, preview: 'Did a', changes: { taskId: 'a', added: 0, removed: 0 } },
    ],
  ])('%s', (_, fields, expected) => {
    const named = { sessionId: 's', title: 'Untitled', provider: 'codex', deviceId: 'mac' };
    // Compared strictly, so a field that doesn't apply must be absent rather than undefined.
    expect(row(task(fields))).toStrictEqual({ ...named, ...expected });
  });

  // Both turns are live, and the older one holds the row: the queued one only waits behind it.
  test('stays with the first of two live turns', () => {
    const events = [
      ...task({ status: 'running' }),
      asked('b', minute(2)),
      turned('b', minute(2), { status: 'queued' }),
    ];
    expect(row(events)).toMatchObject({ runningTaskId: 'a' });
  });

  // A refused message becomes the newest failure and needs the user, while one held up by the
  // network leaves the finished turn's preview in place.
  test('fails with a message that was not sent, unless that goes again', () => {
    const body = { sessionId: 's', clientMessageId: 'm', text: 'Hi' };
    const failing = (failure: AgentSend['failure']): AgentSend => ({
      kind: 'agent',
      key: 'm',
      at: minute(2),
      body,
      failure,
    });
    expect(row(task({}), { sends: [failing('refused')] })).toMatchObject({ outcome: 'failed', needsYou: 1 });
    expect(row(task({}), { sends: [failing('network')] })).toMatchObject({ preview: 'Did a', needsYou: 0 });
  });

  // The same events with unread false: both the mark and the need for the user go.
  test('forgets a stop that nobody confirmed once the user has looked', () => {
    const events = task({ status: 'stopped', stopConfirmed: false });
    expect(row(events, { unread: false })).toMatchObject({ needsYou: 0, stopUnconfirmed: false });
  });
});

const ended = fc.constantFrom('completed', 'failed', 'stopped');
/**
 * Stopped is among the waiting ones to stand for a task cancelled before it began.
 */
const waiting = fc.constantFrom(...LIVE_TURN_STATUSES, 'stopped');

/** An agent takes its tasks in turn: those that began have ended before the ones that wait, or were cancelled. */
const log = fc
  .tuple(
    fc.array(fc.record({ status: ended, began: fc.boolean(), withdrawn: fc.boolean() }), { maxLength: 8 }),
    fc.array(fc.record({ status: waiting, withdrawn: fc.boolean() }), { maxLength: 8 }),
  )
  .map(([past, present]) =>
    [...past, ...present].flatMap((task, at) => {
      // Only past tasks carry this field, so a waiting one never gets a start time.
      const began = 'began' in task && task.began;
      const fields = {
        status: task.status,
        startedAt: began ? minute(3 * at + 1) : undefined,
        finishedAt: at < past.length || task.status === 'stopped' ? minute(3 * at + 2) : undefined,
        withdrawn: task.withdrawn && !began,
      };
      // Each task has three minutes to itself: the one at index 2 is asked at 6, starts at 7 if it
      // began, and reports at 8. Later tasks thus always have later times.
      return [asked(`t${at}`, minute(3 * at)), turned(`t${at}`, minute(3 * at + 2), fields)];
    }),
  );

test('the deciding events give the row that the whole log gives', () => {
  fc.assert(
    fc.property(log, (events) => {
      // The log is read from the newest back but returned oldest first, so both rows are built in
      // the same order.
      const deciding = deciderEvents(events.toReversed());
      expect(row(deciding)).toEqual(row(events));
    }),
  );
});

test('the log is read back no further than the last turn that had begun', () => {
  const read: string[] = [];
  // Leaving the loop closes the generator at its last yield, so the error is thrown only if a
  // fifth event is asked for.
  function* newestFirst() {
    for (const event of [
      ...task({ startedAt: minute(0) }),
      asked('c', minute(5)),
      turned('c', minute(5), { status: 'stopped' }),
    ].reverse()) {
      read.push(event.id);
      yield event;
    }
    throw new Error('read on');
  }
  const deciding = deciderEvents(newestFirst());
  // Turn c was stopped without having started, so reading goes on to a, which had started, and
  // ends at the message that asked for a.
  expect(read).toEqual(['c:agent', 'c:user', 'a:agent', 'a:user']);
  // Turn a only marks where to stop reading; c ended last, so its events alone decide.
  expect(deciding.map(({ id }) => id)).toEqual(['c:user', 'c:agent']);
});

// Equal instants count as read, a time with an offset is compared as an instant, and a text that
// is no time is never unread.
test.each([
  [minute(1), undefined, true],
  [minute(1), minute(1), false],
  ['2026-03-02T10:01:00+01:00', minute(0), true],
  [undefined, undefined, false],
  ['soon', undefined, false],
])('a reply at %s, read up to %s, is unread: %s', (replyAt, readThrough, unread) => {
  expect(isUnread(replyAt, readThrough)).toBe(unread);
});
