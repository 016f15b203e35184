/*
 * Checks the words for an agent's state, the choice of built-in agents and whether a usage limit
 * still holds. The functions get plain objects and the time as a number, so no clock or API is
 * needed.
 */
import { expect, test } from 'vitest';
import type { AgentAvailability } from '../../../main/agents/computer/agent-availability.ts';
import { builtInAgents, isLimited, providerText } from './provider-words.ts';

// Each row adds to an agent that is available. The first two set several flags at once to pin
// which one wins: paused before signed out, and signed out before missing.
test.each<[Partial<AgentAvailability>, RegExp]>([
  [{ paused: true, signedIn: false }, /^Paused/],
  [{ signedIn: false, missing: true, appSignedIn: true }, /Claude app$/],
  [{ missing: true, appInstalled: true }, /^App found/],
  [{ available: false, builtIn: true, reason: 'Too old' }, /^Too old$/],
  [{ builtIn: true }, /^Checking sign-in/],
  [{}, /^Signed in$/],
  [{ version: '2.1', source: 'terminal' }, /^Signed in · version 2.1 · from your terminal$/],
])('%o reads %s', (agent, line) => {
  expect(providerText({ available: true, ...agent })).toMatch(line);
});

// The order is pinned too: the two fixed agents come first.
test('of the other agents only those that are built in are listed', () => {
  const providers = {
    'acp:own': { available: true },
    'acp:given': { available: true, builtIn: true },
  } as const;
  expect(builtInAgents({ providers })).toEqual(['claude', 'codex', 'acp:given']);
});

// Now is 100: a reset at 101 still holds, one at exactly 100 is over, and none at all holds on.
// The last row puts the limit on another device.
test.each([
  ['here', {}, true],
  ['here', { resetsAt: 101 }, true],
  ['here', { resetsAt: 100 }, false],
  ['elsewhere', {}, false],
])('a limit %s of %o holds: %s', (deviceId, claude, holds) => {
  const devices = [{ deviceId, name: '', online: true, limits: { claude } }];
  expect(isLimited({ state: 'ready', thisMacId: 'here', providers: null, devices }, 'claude', 100)).toBe(
    holds,
  );
});
