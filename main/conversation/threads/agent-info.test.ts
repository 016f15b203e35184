/*
 * Checks how agentOf turns the stored record of an agent into what the rest of the program reads.
 * Each row changes a few fields of a minimal valid record and names what should come out beside
 * the provider and computer. Values that are empty, out of range or out of date should vanish
 * without spoiling their neighbours.
 */
import { describe, expect, test } from 'vitest';
import type { StoredRecord } from '../../base/values/stored-values.ts';
import { agentOf } from './agent-info.ts';

/**
 * A report must end after this moment to count: one until 1000 is over, one until 1001 still
 * holds.
 */
const NOW = 1_000;
/**
 * Each call builds a new record, so the results that agentOf keeps by object can't leak from one
 * row to the next. The empty deviceId is accepted; only a missing one means no agent.
 */
const agent = (fields: StoredRecord) =>
  agentOf({ id: 's', state: { agent: { provider: 'claude', deviceId: '', ...fields } } }, NOW);
const known = { provider: 'claude', deviceId: '' };

describe('what a session says of its agent', () => {
  test.each<[string, StoredRecord, StoredRecord | undefined]>([
    ['needs a computer', { deviceId: undefined }, undefined],
    ['is none of Tovra', { provider: 'tovra' }, undefined],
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
    // The strict comparison tells a missing key from one set to undefined, so dropped fields must
    // be absent.
    expect(agent(fields)).toStrictEqual(expected && { ...known, ...expected });
  });
});
