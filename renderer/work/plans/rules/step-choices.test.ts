import { expect, it } from 'vitest';
import type { AgentsStatus } from '../../../../main/agents/computer/agents-status.ts';
import { plan } from '../../work.fixture.ts';
import { changeChoices, handToChoices } from './step-agents.ts';
import {
  forApproval,
  modelChoice,
  NO_CHOICES,
  withLineLeftOut,
  withOption,
  withoutPicks,
  withPick,
} from './step-choices.ts';

const READY = { available: true, signedIn: true };
const AGENTS: Pick<AgentsStatus, 'devices'> = {
  devices: [
    {
      deviceId: 'a',
      name: 'Laptop',
      online: true,
      providers: { 'acp:kite': READY, codex: READY, claude: READY },
    },
    {
      deviceId: 'b',
      name: 'Mini',
      online: true,
      providers: { claude: READY, codex: { ...READY, paused: true } },
    },
  ],
};

it.each([
  [{ provider: 'claude', deviceId: 'a', mac: 'Mini' }, ['codex', 'acp:kite']],
  [{ provider: 'codex', mac: 'Mini' }, ['claude']],
  [{ provider: 'claude', deviceId: 'b' }, []],
  [{ provider: 'claude', deviceId: 'gone', mac: 'Laptop' }, []],
  [{ provider: 'claude' }, []],
])('the step %j can go to %j', (step, choices) => {
  expect(changeChoices(step, AGENTS)).toEqual(choices);
});

it.each([
  ['claude a, claude b', []],
  ['claude a, codex b', ['claude', 'codex']],
  ['codex a, codex b', ['claude']],
  ['claude b', []],
])('the steps of %s can be handed to %j', (places, choices) => {
  const steps = places.split(', ').map((place) => ({ provider: place.slice(0, -2), deviceId: place.at(-1) }));
  expect(handToChoices(steps, AGENTS)).toEqual(choices);
});

it('approves with only what was touched', () => {
  expect(forApproval(NO_CHOICES)).toEqual({ exclusions: {} });
  const effort = withOption(withLineLeftOut(NO_CHOICES, 's2', 'l1'), 's1', { effort: 'high' });
  expect(forApproval(effort)).toEqual({ exclusions: { s2: ['l1'] }, options: { s1: { effort: 'high' } } });
  expect(withOption(effort, 's1', { model: 'quick' }).options).toEqual({
    s1: { model: 'quick', effort: null },
  });

  const moved = withPick(effort, 's1', 'claude', 'codex');
  expect(forApproval(moved)).toEqual({ exclusions: { s2: ['l1'] }, picks: { s1: 'codex' } });
  expect(forApproval(withPick(moved, 's1', 'claude', 'claude')).picks).toBeUndefined();
  expect(forApproval(withoutPicks(withOption(moved, 's1', { model: 'of-codex' })))).toEqual({
    exclusions: { s2: ['l1'] },
  });
});

it.each([
  ['claude', undefined, ['large', 'low']],
  ['claude', { effort: 'high' }, ['large', 'high']],
  ['claude', { model: 'quick', effort: null }, ['quick', undefined]],
  ['codex', undefined, [undefined, undefined]],
])('a step planned for Claude, on %s with %j, runs with %j', (provider, chosen, expected) => {
  const { model, effort } = modelChoice(
    { id: 's1', provider },
    plan([{ model: 'large', effort: 'low' }]),
    AGENTS,
    chosen,
  );
  expect([model, effort]).toEqual(expected);
});
