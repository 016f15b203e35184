import { expect, test } from 'vitest';
import type { UsageWindow } from '../../../main/agents/computer/agents-status.ts';
import { aiUsageState } from './ai-usage.ts';
import { agentsHere, menuWindow, paceOf, ringWindow } from './usage-windows.ts';
import { lengthWords, planLabel, usageHint } from './usage-words.ts';

const NOW = Date.parse('2026-10-05T09:00:00Z');
const LATER = NOW + 90 * 60_000;
const window = (percent: number, more: Partial<UsageWindow> = {}) => ({ minutes: 300, percent, ...more });

test.each([
  [79.6, LATER, 80, false, false],
  [99.5, LATER, 100, true, false],
  [120, LATER, 100, false, true],
  [120, NOW, 100, true, false],
])('a week at %d %% (%#)', (weekPercent, resetsAt, percent, warn, isUsedUp) => {
  const state = aiUsageState({ weekPercent, weekResetsAt: new Date(resetsAt).toISOString() }, NOW);
  expect([state.percent, state.warn, state.usedUp !== undefined]).toEqual([percent, warn, isUsedUp]);
});

test.each([
  ['the shorter of two as full', [window(40, { minutes: 10_080 }), window(40)], 1],
  ['one that is used up', [window(50, { resetsAt: LATER }), window(100)], 1],
  ['one that knows its reset', [window(60), window(50, { resetsAt: LATER })], 1],
  ['none that is over', [window(100, { resetsAt: NOW }), window(5)], 1],
])('a menu leads with %s', (_, windows, place) => {
  expect(menuWindow({ windows }, NOW)).toBe(windows[place]);
});

test.each([
  ['Opus', 'claude-x Big OPUS', true],
  ['Opus', 'claude-x Small', false],
  ['Opus', undefined, true],
  ['Claude models', 'gpt-9 Nine', true],
  ['Claude models', 'other-1 One', false],
  ['Other models', 'other-1 One', true],
])('a limit of %s counts for %s: %s', (scope, model, counts) => {
  expect(ringWindow({ windows: [window(10, { scope })] }, model, NOW) !== undefined).toBe(counts);
});

test.each([
  [78, { elapsed: 70, ahead: false }],
  [79, { elapsed: 70, ahead: true }],
  [100, undefined],
])('the pace at %i %%', (percent, pace) => {
  expect(paceOf(window(percent, { resetsAt: LATER }), NOW)).toEqual(pace);
});

test.each([
  [10_080, 'Week', 'weekly'],
  [20_160, '14 days', '14-day'],
  [1440, '1 day', '1-day'],
  [300, '5 hours', '5-hour'],
  [90, '90 minutes', '90-minute'],
])('%i minutes in words', (minutes, name, limit) => {
  expect([lengthWords(minutes, 'name'), lengthWords(minutes, 'limit')]).toEqual([name, limit]);
});

test('plans and hints in words', () => {
  expect(['team--plan', '_-'].map((plan) => planLabel({ plan, windows: [] }))).toEqual([
    'Team plan',
    undefined,
  ]);
  expect([89, 90].map((percent) => usageHint({ windows: [window(percent, { scope: 'Opus' })] }))).toEqual([
    undefined,
    '90% of the Opus 5-hour limit used',
  ]);
});

test('an agent is listed with its usage, or when it is connected and should have one', () => {
  const lead = window(10);
  const providers = {
    'acp:one': { available: true },
    'acp:paused': { available: true, paused: true },
    codex: { available: true, builtIn: true },
    claude: { available: false },
  } as const;
  const usage = { claude: { windows: [lead] }, 'acp:paused': { windows: [lead] } };
  const devices = [{ deviceId: 'desk', name: 'Desk', online: true, usage }];
  expect(agentsHere({ state: 'ready', thisMacId: 'desk', providers, devices })).toEqual([
    { provider: 'claude', lead },
    { provider: 'acp:one' },
  ]);
});
