import { describe, expect, test } from 'vitest';
import { event } from '../events/log.fixture.ts';
import { askSessionIdsOf, hasNoSpeechAtAll, threadCreatedAt } from '../events/session-record.ts';
import { chainOf } from '../message/message-chain.ts';
import type { StoredRecord } from '../values/stored-values.ts';
import { agentAppLink } from './agent-app-link.ts';
import { agentOf } from './agent-info.ts';
import { checkedPrStatus, prLink, prStatusesOf } from './pull-request.ts';

const NOW = 1_000;
const agent = (fields: StoredRecord) =>
  agentOf({ id: 's', state: { agent: { provider: 'claude', deviceId: '', ...fields } } }, NOW);
const known = { provider: 'claude', deviceId: '' };

describe('what a session says of its agent', () => {
  test.each<[string, StoredRecord, StoredRecord | undefined]>([
    ['needs a computer', { deviceId: undefined }, undefined],
    ['is none of the companion agent', { provider: 'tovra' }, undefined],
    ['has no empty label', { workspace: { label: '', id: 'w' } }, { workspaceId: 'w' }],
    [
      'has the defaults of its own model',
      { model: 'm2', defaultEffort: { model: 'm1', effort: 'high' } },
      { model: 'm2' },
    ],
    ['has defaults without a model', { defaultEffort: { effort: 'high' } }, { defaultEffort: 'high' }],
    ['has a context with room', { context: { used: 0, size: 0 } }, {}],
    [
      'has no negative cost',
      { context: { used: 1, size: 2, cost: { amount: -1, currency: 'USD' } } },
      { context: { used: 1, size: 2 } },
    ],
    ['forgets a turn elsewhere in time', { nativeTurn: { user: 'Hi', until: NOW } }, {}],
    [
      'knows a turn elsewhere',
      { nativeTurn: { user: 'Hi', until: NOW + 1 } },
      { runningInOwnApp: { user: 'Hi', until: NOW + 1 } },
    ],
    [
      'lists work that runs',
      {
        background: [
          { taskId: 't', label: 'Build', startedAt: 'now', state: 'completed' },
          { taskId: 't', label: '', startedAt: 'now', state: 'running' },
          { taskId: 't', label: 'Build', startedAt: 'now', state: 'running', kind: 'thread' },
        ],
        backgroundEnds: [{ taskId: 't', label: 'Build', endedAt: 'now', cause: 'crash', outcome: 'failed' }],
      },
      {
        background: [{ taskId: 't', kind: 'shell', label: 'Build', startedAt: 'now', state: 'running' }],
        backgroundEnds: [{ taskId: 't', kind: 'shell', label: 'Build', endedAt: 'now', outcome: 'failed' }],
      },
    ],
  ])('%s', (_, fields, expected) => {
    expect(agent(fields)).toStrictEqual(expected && { ...known, ...expected });
  });
});

describe('a pull request', () => {
  const checks = { passed: 10_000, failed: 0, running: 0 };
  const status = { state: 'open', draft: false, merge: 'clean', checks, review: 'none' };

  test.each([
    ['https://github.com/Some-one/re.po/pull/7/files#top', 'https://github.com/Some-one/re.po/pull/7'],
    ['https://github.com/a/b/pull/007', 'https://github.com/a/b/pull/7'],
    ['https://github.com/a/b/pull/7a', undefined],
    ['https://github.com/a/b/pull/1234567890', undefined],
    ['https://github.com/a/b/pull/0', undefined],
    ['https://github.com/a/../pull/7', undefined],
    ['https://github.com/-a/b/pull/7', undefined],
    ['http://github.com/a/b/pull/7', undefined],
    ['https://github.com.example.com/a/b/pull/7', undefined],
  ])('by its address %s', (text, url) => {
    expect(prLink(text)?.url).toBe(url);
  });

  test('is kept under its plain address, with a whole status', () => {
    const url = 'https://github.com/a/b/pull/7';
    const entry = { status, readAt: 5 };
    expect(
      prStatusesOf({ [url]: entry, [`${url}/files`]: entry, 'https://github.com/a/b/pull/07': entry }),
    ).toEqual({
      [url]: entry,
    });
    expect(checkedPrStatus({ ...status, checks: { ...checks, passed: 10_001 } })).toBeUndefined();
    expect(checkedPrStatus({ ...status, draft: 'false' })).toBeUndefined();
  });
});

test.each([
  ['claude', undefined, 'claude://code/new'],
  ['codex', 't-1', 'codex://launch'],
  ['codex', '0198C5A0-0000-7000-8000-00000000000A', 'codex://threads/0198C5A0-0000-7000-8000-00000000000A'],
  ['acp:one', undefined, 'file:///Applications/One%20%231.app'],
  ['acp:two', undefined, undefined],
] as const)('the link to the application of %s (%s) is %s', (provider, providerThreadId, link) => {
  const appsOf = () => ['/Applications/Missing.app', '/Applications/One #1.app'];
  const exists = (path: string) => provider === 'acp:one' && !path.includes('Missing');
  expect(agentAppLink({ provider, providerThreadId }, { appsOf, exists })).toBe(link);
});

describe('a chain of automatic turns', () => {
  const held = (at: string, state: string, metadata: StoredRecord = {}) =>
    event({
      timestamp: at,
      customMetadata: { chain: { cause: `${state} ${at}`, state, limit: 30 }, ...metadata },
    });
  const read = { readBy: { me: '3' } };
  const ownCopy = { agentTurn: { copy: 'answer', authorKind: 'thread', author: { sessionId: 'me' } } };

  test('shows the last pause that the reader has not read', () => {
    const pauses = [
      held('2', 'paused'),
      held('1', 'paused'),
      held('3', 'paused', read),
      held('4', 'stopped'),
    ];
    expect(chainOf(pauses, 'me')).toStrictEqual({ cause: 'paused 2', state: 'paused', at: '2', limit: 30 });
    expect(chainOf(pauses, 'toString')?.at).toBe('3');
  });

  test('takes a copy of the reader’s own message for unread', () => {
    expect(chainOf([held('3', 'paused', { ...read, ...ownCopy })], 'me')?.at).toBe('3');
  });

  test('shows a stop until anything follows it', () => {
    const stop = held('4', 'stopped');
    expect(chainOf([held('3', 'paused', read), stop], 'me')).toStrictEqual({
      cause: 'stopped 4',
      state: 'stopped',
      at: '4',
    });
    expect(chainOf([stop, event({ timestamp: '5' })], 'me')).toBeUndefined();
  });
});

test('a session names what it was asked about once, and when it began', () => {
  expect(askSessionIdsOf({ askSessionIds: ['A1', 'a1'], askSessionId: 'b2' })).toEqual(['A1', 'b2']);
  const began = (startedAt: unknown, createTime?: string) =>
    threadCreatedAt({ id: 's', createTime, state: { startedAt } });
  expect(began(0, '2026-03-02T09:00:00Z')).toBeUndefined();
  expect(began('0', '2026-03-02T09:00:00Z')).toBe('2026-03-02T09:00:00.000Z');
  expect(began(undefined, 'yesterday')).toBeUndefined();
});

test('a recording is silent only when that was measured', () => {
  const silent = { status: 'success', durationMillis: 5_000, detectedSpeechDurationMillis: 0 };
  const profiles: [StoredRecord, boolean][] = [
    [{ a: silent }, true],
    [{}, false],
    [{ a: silent, b: { ...silent, detectedSpeechDurationMillis: undefined } }, false],
  ];
  for (const [profile, isSilent] of profiles) expect(hasNoSpeechAtAll(profile)).toBe(isSilent);
});
