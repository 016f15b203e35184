/*
 * Pins the icon and wording that agentLine gives for a row and its facts, together with the action
 * that waitingAction offers for the same input. A separate test covers how pointLine joins and
 * cuts a summary.
 */
import { expect, test } from 'vitest';
import { limitPresentation } from '../../../conversation/turn/status/turn-presentation.ts';
import { agentLine, type CardConversation, pointLine, type WorkFacts, waitingAction } from './work-lines.ts';

/**
 * A fixed moment, so that whether a limit has passed doesn't depend on when the test runs.
 */
const NOW = Date.parse('2026-10-05T12:00:00Z');
const ROW = { sessionId: 's', provider: 'claude', title: 'Tests' } as const;
const LIMITED = { limited: { taskId: 'last' }, outcome: 'failed' } as const;
const STUDIO = { name: 'Studio', asleep: true } as const;
/**
 * Builds the pause with the real limitPresentation. A reset at NOW + 60_000 still reads as paused,
 * while one at exactly NOW is ready to continue.
 */
const until = (resetsAt: number, reminder = false) => ({
  pause: limitPresentation(reminder, NOW, { resetsAt }),
});

// Several rows set two states at once to hold the order of the checks: a running row with a failed
// outcome still reads as working, and stopping wins over a sleeping computer.
test.each<[Partial<CardConversation>, Partial<WorkFacts>, RegExp, string?]>([
  [{ stopUnconfirmed: true, offline: true }, {}, /^warning Couldn't confirm it stopped$/],
  [
    { offline: true, currentTaskId: 'next' },
    { computer: STUDIO },
    /^cloudOff Waiting for Studio · It starts/,
    'cancel next',
  ],
  [{ paused: {}, currentTaskId: 'next' }, {}, /^clock Paused · usage limit$/, 'cancel next'],
  [{ running: true }, { stopping: true, computer: STUDIO }, /^spinner Stopping…$/],
  [{ running: true }, { computer: STUDIO }, /^moon Studio is asleep · It continues when it wakes$/],
  [{ running: true, outcome: 'failed' }, {}, /^working Working$/],
  [LIMITED, until(NOW + 60_000), /^clock Paused until .+ · usage limit$/, 'remind last'],
  [LIMITED, until(NOW + 60_000, true), /^clock Paused until/],
  [LIMITED, until(NOW), /^check Ready to continue$/, 'continue last'],
  [{ outcome: 'unknown' }, {}, /^warning Didn't finish$/],
  [{ outcome: 'stopped' }, {}, /^stopSolid Stopped$/],
  [{ preview: 'All green' }, {}, /^check All green$/],
  [{ preview: 'All green' }, { open: true }, /^check Finished$/],
])('%j with %j', (differences, facts, words, action) => {
  const row = { ...ROW, ...differences };
  const { icon, text } = agentLine(row, { stopping: false, open: false, now: NOW, ...facts });
  const waiting = waitingAction(row, facts.pause);
  expect(`${icon} ${text}`).toMatch(words);
  // A row without a fourth entry expects undefined, so it asserts that no action is offered.
  expect(waiting && `${waiting.control} ${waiting.taskId}`).toBe(action);
});

test('a run’s summary is cut to a line of plain words', () => {
  expect(pointLine({ point: 'failed', summary: 'No **access**' })).toEqual({
    icon: 'warning',
    text: 'Failed · No access',
  });
});
