/*
 * Tests when a notice is shown, which actions it offers, and which requests those actions send.
 * The actions are really carried out against the fixture's bridge, so a case names requests with
 * their inputs and not the actions' own names.
 */
import { expect, it } from 'vitest';
import type { DictationNotice } from '../../../main/dictation/dictation-state.ts';
import { startBar } from '../bar.fixture.ts';
import { act, actionsOf, firstLine, shownNotice } from './notices.ts';

it.each([
  ['idle', false, true],
  ['listening', false, true],
  ['cancelled', false, false],
  ['idle', true, false],
] as const)('has its place to itself, or waits (%s, setup open: %s)', (phase, open, isShown) => {
  // Only the cancelled phase and an open setup hold a notice back; a dictation that is listening
  // doesn't.
  expect(shownNotice({ phase, notice: { kind: 'pasteFailed' } }, { open }) !== undefined).toBe(isShown);
});

it.each<[DictationNotice, string | undefined, string[]]>([
  ['noTextField', 'id', ['copy id', 'open history']],
  ['noTextField', undefined, ['open history']],
  ['failed', 'id', ['retry id']],
  ['failed', undefined, []],
  ['noAudio', undefined, ['menu microphone']],
  ['accessibility', 'id', ['allow accessibility']],
  ['micPermission', undefined, ['allow microphone']],
  ['ringDisconnected', undefined, []],
])('offers what helps with "%s" of dictation %s', (kind, historyId, expected) => {
  const { bridge, inputsOf } = startBar();
  const offered = actionsOf({ kind, historyId });
  // Each request is sent before act first gives way, so the inputs can be read without waiting,
  // though the fixture never answers.
  for (const action of offered) void act(bridge, action, historyId);
  const requests = ['copy', 'retry', 'open', 'menu', 'allow'] as const;
  // Listed in the order of requests above, not in that of the buttons.
  expect(requests.flatMap((name) => inputsOf(name).map((input) => `${name} ${input}`))).toEqual(expected);
  // Catches an offered action that sent no request, which the list of requests alone wouldn't
  // show.
  expect(offered).toHaveLength(expected.length);
});

it('shows the first line of the words', () => {
  expect(firstLine('\n  Dear Jonas,\r\nthe plans')).toBe('Dear Jonas,');
});
