/*
 * Checks the whole status line of a turn as the user would read it, together with the controls it
 * offers. Each row lays a few fields over a fixture turn, adds what is known about its computer,
 * and passes a fixed time to the presentation, so nothing depends on the real clock. Text and
 * controls are joined into two strings and compared with the row.
 */
import { expect, test } from 'vitest';
import type { ShownTurn } from '../rules/shown-turn.ts';
import { aRequest, aTool, aTurn } from '../turn.fixture.ts';
import { presentTurn, type TurnDevice } from './turn-presentation.ts';

/**
 * Built from local date parts, so that an hour later reads 11:00 in whichever time zone the tests
 * run.
 */
const NOW = new Date(2026, 2, 4, 10).getTime();
const at = (seconds: number) => new Date(NOW + seconds * 1000).toISOString();
/**
 * Retryable and without a message unless a row says otherwise, so a row that passes `false` is
 * about what can't simply be sent again.
 */
const failed = (code: string, retryable = true, message = '') =>
  ({ status: 'failed', error: { code, message, retryable } }) as const;

type Around = { elsewhere?: string; device?: TurnDevice; guest?: boolean };

// A limit that resets exactly at `NOW` has passed, while one millisecond later still pauses. An
// empty `limit` is a pause of unknown length and offers nothing; a device without `limit` is
// ready, and without a device the usage limit reads as an ordinary failure with a retry. The start
// 3725 seconds ago is 1 hour, 2 minutes and 5 seconds, hence `1:02:05`.
test.for<[Partial<ShownTurn>, Around, string | RegExp, string]>([
  [{ status: 'queued' }, {}, 'Waiting for the previous message', 'cancel'],
  [{ status: 'queued', wait: { resetsAt: at(-1) } }, {}, 'Paused · usage limit', 'try_now cancel'],
  [
    { status: 'queued', wait: { resetsAt: at(3600) } },
    {},
    /^Paused until 11:00.* · usage limit$/,
    'try_now cancel',
  ],
  [
    { status: 'offline' },
    { device: { name: 'Studio' } },
    "Waiting for Studio · It starts when it's back",
    'cancel',
  ],
  [{ status: 'running', request: aRequest() }, { device: { asleep: true } }, 'Waiting for you', 'stop'],
  [
    { status: 'running' },
    { device: { name: 'Studio', asleep: true } },
    'Studio is asleep · It continues when it wakes',
    '',
  ],
  [{ status: 'running' }, {}, 'Working · 0:00', ''],
  [{ status: 'running', provider: 'tovra', startedAt: at(-3725) }, {}, 'Tovra is replying · 1:02:05', ''],
  [{ status: 'stopped' }, {}, 'Cancelled', ''],
  [{ status: 'stopped', items: [aTool('read')] }, {}, 'Stopped', ''],
  [{ status: 'stopped', stopConfirmed: false }, {}, /^Couldn't confirm it stopped/, ''],
  [{ status: 'completed' }, {}, '', ''],
  [failed('usage_limit'), { device: {} }, 'Ready to continue', 'continue'],
  [failed('usage_limit'), { device: { limit: { resetsAt: NOW } } }, 'Ready to continue', 'continue'],
  [failed('usage_limit'), { device: { limit: {} } }, 'Paused', ''],
  [failed('usage_limit'), { device: { limit: { resetsAt: NOW + 1 } } }, /^Paused until/, 'remind'],
  [
    { ...failed('usage_limit'), reminder: true },
    { device: { limit: { resetsAt: NOW + 1 } } },
    /^Paused until/,
    'Reminder set',
  ],
  [failed('usage_limit'), {}, /^Claude has reached/, 'retry'],
  [failed('not_signed_in'), { guest: true }, "Claude Code isn't signed in on your computer.", 'sign_in'],
  [failed('not_signed_in', false), { elsewhere: 'Studio' }, /^Claude Code's login ended on Studio/, ''],
  [{ ...failed('not_signed_in'), provider: 'acp:own' }, {}, /isn't signed in/, 'retry'],
  [
    { ...failed('not_signed_in', false), provider: 'acp:own' },
    { device: { builtIn: true } },
    /login ended while/,
    'sign_in',
  ],
  [failed('workspace_not_found'), {}, /^That folder isn't set up/, 'choose_folder'],
  [failed('workspace_not_found'), { guest: true }, /^That folder/, ''],
  [failed('outcome_unknown'), {}, /^Your computer stopped/, ''],
  [
    failed('attachment_failed', false, 'ENOSPC'),
    {},
    'Your computer could not receive a file for this message.',
    'retry',
  ],
  [failed('context_incomplete', false), {}, "This message wasn't sent.", ''],
  [{ ...failed('model_error', false, 'No answer.'), provider: 'noriva' }, {}, 'No answer.', ''],
])('%j with %j reads %s', ([fields, { elsewhere, device, guest }, line, offers]) => {
  const { status, control, also, confirmed } = presentTurn(
    { ...aTurn(), ...fields },
    NOW,
    elsewhere,
    device,
    guest,
  );
  const said = [status?.text, status?.detail].filter(Boolean).join(' · ');
  if (typeof line === 'string') expect(said).toBe(line);
  else expect(said).toMatch(line);
  // The order counts: the main control, then the second one, then the words that replace a
  // control.
  expect([control, also, confirmed].filter(Boolean).join(' ')).toBe(offers);
});
